// Letters of the publisher to the player: news, presents, links. They are fetched at the start, every five minutes and
// whenever the player comes back; what she did with each is saved, and told to the service, which then forgets those
// that are done. Where no server is set there is no manager, and nothing leads to an inbox.
//
//     if (const auto inbox = WickeryService::Current()) inbox->GetActualMessagesCount(true);
#pragma once
#include "core/service.h"
#include "economy/earned.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"
#include "profile/saved_part.h"
#include "publisher/wickery_message.h"

struct WickerySaveComponent : SavedPart<WickerySaveComponent> {
    std::vector<WickeryMessageSaveItem> Items;
    void Describe(Members& m) override;  // an unreadable one is left out
    void Collect() override;
};

class WickeryManager : public Object {
public:
    static constexpr double REFRESH_INTERVAL = 300;  // seconds
    using Letter = std::shared_ptr<WickeryMessageDef>;

    void Init();
    void RequestMessages();
    void RestoredFromBackground();

    bool IsAllProvidersInited() const { return inited_; }  // letters have come, or it is known that there are none
    std::vector<Letter> GetActualMessages() const;         // that this player is to see now, the oldest delivery first
    int GetActualMessagesCount(bool unread_only) const;
    std::vector<WickeryMessageSaveItem> GetItemsForSave() const;

    void ReportImpression(const WickeryMessageDef& letter);  // she saw it in the list,
    void MarkViewed(WickeryMessageDef& letter);              // opened it,
    // and did what it is for. Its present is hers when this returns, once; none for a letter that was used before.
    std::shared_ptr<Earned> Consume(WickeryMessageDef& letter);

    bool AllowRefresh = false;              // false: none come and none go, for as long as they are looked at
    Signal<> OnMessagesListUpdated;         // also when some were read
    Signal<bool> OnRequestMessageComplete;  // false: the service didn't answer, or talked nonsense
    Signal<> OnAllProvidersInited;          // once

private:
    void OnMessagesReceived(const std::string& json);
    void OnMessageRequestFailed(const std::string& error);
    void OnReportActionFailed(const std::string& error);
    void RevalidateMessages(const Json& incoming);
    void TakeUp(const Letter& letter);
    void ConsumeOldNews();
    void ReportAction(const WickeryMessageDef& letter, bool (*which)(const std::string& type));
    void ReportCTA(const WickeryMessageDef& letter);
    void SaveAndReport(const Letter& letter);

    OrderedMap<std::string, Letter> messages_;                   // by id
    OrderedMap<std::string, WickeryMessageSaveItem> from_save_;  // that wait for their letter
    DateTime last_request_;
    Connection internet_;
    bool inited_ = false;
    bool untold_ = true;  // the service may not know of all that are done: the game ended, or the wire was cut
};
class WickeryService : public QvService<WickeryManager> {};
