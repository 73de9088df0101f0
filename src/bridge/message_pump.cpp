#include "bridge/message_pump.h"
#include "bridge/notification_center.h"
#include "engine/system/native.h"

namespace KVOSDK {
void TolmMessageHandler::Create() {
    auto* object = Scene::Add("[KVOSDK_TolmMessageHandler]");
    object->stays = true;
    object->Add<TolmMessageHandler>();
}

void TolmMessageHandler::OnStart() {
    const std::string& name = Owner()->name;
    Native::Receive(name, "HandleNativeMessage",
                    {this, [](const std::string& message) {
                         NotificationCenter::Instance().RaiseNativeMessageToHandlerSet(message);
                     }});
    Native::Call("com.ostrivane.kvotolmandroid.notifications.NotificationQueueRunner",
                 "setTolmMessageHandlerObjectName", name);
}

void TolmMessageHandler::Update() {
    Native::Call<bool>("com.ostrivane.kvotolmandroid.notifications.NotificationQueueRunner", "FlushNotificationQueue");
    Native::Call<bool>("com.ostrivane.kvotolmandroid.notifications.TolmMessageQueueRunner", "FlushMessageQueue");
}
}  // namespace KVOSDK
