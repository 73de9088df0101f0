// Tool window for save slots: copies the current game, and loads, shares or deletes the copies. There are 20 slots,
// including the default one.
#include "app/start_graph.h"
#include "core/currency.h"
#include "core/localization.h"
#include "economy/currency_text.h"
#include "engine/base/json.h"
#include "engine/system/bson.h"
#include "engine/system/native.h"
#include "engine/system/plain_text.h"
#include "engine/system/time.h"
#include "profile/profile_slots.h"
#include "profile/user_purchases.h"
#include "ui/list.h"
#include "ui/message.h"
#include "ui/window.h"

namespace {
struct Slot {
    std::string Id;
    std::shared_ptr<UserProfile> Profile;  // Null if the save can't be read.
    std::string Error;
    bool IsDocument = true;  // True if the save can be shared as text, even if the game can't load it.
    bool IsPlayed() const { return Id == ProfileSlots::ActiveSlotId(); }
};

// Only reads the save file: the game in it isn't started. Null if the slot is empty.
std::optional<Slot> ReadSlot(const std::string& id) {
    const auto data = ProfileSlots::GetDataMapper(id);
    const auto loaded = ProfileSlots::Load(data);
    if (!loaded.dataExists) return {};
    if (!loaded.error) return Slot{id, Share(loaded.manager->CurrentProfile().Get()), ""};
    const auto is_document = [](const auto& copy) { return Bson::Read(copy.bytes).has_value(); };
    return Slot{id, nullptr, loaded.error->ToString(), std::ranges::any_of(data->Copies(), is_document)};
}
void Say(std::string title, std::string text) {
    Message{.Title = std::move(title), .Text = std::move(text), .OnAccept = Message::Nothing()}.Show();
}
void Play(const std::string& slot) {
    const std::string field(ProfileService::Current()->CurrentProfile()->PlayedFieldName());
    ProfileSlots::SetActiveSlotId(slot);
    ReloadScene(field);
}

class SlotRow : public ListItem<Slot> {
public:
    static void Describe(Fields<SlotRow>& f) {
        f.Bind("#LblRev", &SlotRow::name_).Bind("#LblTimestamp", &SlotRow::time_).Bind("#LblData", &SlotRow::data_);
        f.Bind("#BtnLoad", &SlotRow::load_).Bind("#BtnDel", &SlotRow::delete_).Bind("#BtnSend", &SlotRow::send_);
        f.Handler("OnClickLoad", &SlotRow::OnClickLoad).Handler("OnClickSend", &SlotRow::OnClickSend);
        f.Handler("OnClickDelete", &SlotRow::OnClickDelete);
    }
    void OnFill() override {
        const auto& slot = Item();
        const auto& profile = slot.Profile;
        const bool usual = slot.Id == ProfileSlots::DEFAULT_SLOT_ID;
        const auto color = !profile ? "#FFD0C4" : slot.IsPlayed() ? "#D6F2B8" : "#FFFFFF";
        Owner()->Get<Image>()->SetColor(*Color::From(color));
        load_->SetActive(bool(profile));
        send_->SetActive(slot.IsDocument);
        delete_->SetActive(!slot.IsPlayed());
        name_->SetText(slot.Id + (usual ? " [Default]" : ""));
        time_->SetText("");
        data_->SetText(slot.Error);
        if (!profile) return;
        name_->SetText(Format("v{0} r{1}\n{2}\nclient {3}", profile->SystemVersion, profile->Version, name_->Text(),
                              profile->ClientID.substr(0, profile->ClientID.find('-'))));
        const auto saved = ReadLong(profile->Timestamp);
        std::string time = saved ? DateTime::OfUnix(*saved).Sortable() : profile->Timestamp;
        std::ranges::replace(time, 'T', '\n');
        time_->SetText(time);
        const auto balance = [&](std::string_view currency) {
            return CurrencyPair{currency, profile->GetStorageItem(currency).Amount};
        };
        data_->SetText(Format("Level: {0}\n{1}", balance(Currency::Level).Amount,
                              CurrencyText::Of({balance(Currency::Coins), balance(Currency::Crystals)}, "  ")));
    }

private:
    void OnClickLoad() {
        Window::Of(*Owner())->Close(Always{[slot = Item().Id] { Play(slot); }});
    }
    void OnClickSend() {
        for (const auto& copy : ProfileSlots::GetDataMapper(Item().Id)->Copies())
            if (const auto document = Bson::Read(copy.bytes)) {
                const auto text = document->dump(2);
                Native::Side().SetClipboard(text);
                if (!Native::Side().Share(text, "Share profile json"))
                    Say("Share", "The profile was copied to the clipboard.");
                return;
            }
    }
    void OnClickDelete() {
        ProfileSlots::GetDataMapper(Item().Id)->Delete();
        Select();
    }

    Handle<Label> name_, time_, data_;
    Handle<SceneObject> load_, send_, delete_;
};
const InTemplates<SlotRow, AnyListItem> slot_row("SlotRow");

class ProfileCheatSheetWindow : public Popup {
public:
    static void Describe(Fields<ProfileCheatSheetWindow>& f) {
        f.Bind("#SlotList", &ProfileCheatSheetWindow::slots_);
        f.Handler("OnClickCopy", &ProfileCheatSheetWindow::OnClickCopy);
        f.Handler("OnClickNewGame", &ProfileCheatSheetWindow::OnClickNewGame);
        f.Handler("OnClickDeleteOthers", &ProfileCheatSheetWindow::OnClickDeleteOthers);
    }
    void OnCreated() override { slots_->OnSelect.Connect(this, &ProfileCheatSheetWindow::Fill); }
    void OnShow() override {
        SetTitle("Saves");
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
        Fill();
    }

private:
    static std::vector<Slot> Used() {
        std::vector<Slot> used;
        for (int i = 0; i < ProfileSlots::MAX_SLOTS; ++i)
            if (auto slot = ReadSlot(ProfileSlots::DeveloperSlot(i))) used.push_back(*std::move(slot));
        return used;
    }
    void Fill() { slots_->Fill<SlotRow>(Used()); }

    void OnClickCopy() {
        if (const auto saved = ProfileService::Current()->SaveNow(); !saved)
            return Say("Error", "Not now: " + saved.error());
        for (int i = 0; i < ProfileSlots::MAX_SLOTS; ++i) {
            const auto slot = ProfileSlots::DeveloperSlot(i);
            if (ProfileSlots::GetDataMapper(slot)->IsDataExists()) continue;
            if (const auto error = ProfileSlots::CloneProfile(ProfileSlots::ActiveSlotId(), slot))
                return Say("Error", error->ToString());
            return Fill();
        }
        Say("Error", "All available slots are in use. Please remove something before continue!");
    }
    void OnClickNewGame() {
        Message{.Title = "Reset the progress",
                .Text =
                    "Do you want to reset the progress and start playing from the beginning? 'Default' slot will be "
                    "cleared and used as active.",
                .AcceptLabel = "Reset progress!",
                .CancelLabel = "No!",
                .OnAccept = {this, [this] { Close(Always{BeginAnew}); }},
                .OnCancel = Message::Nothing()}
            .Show();
    }
    static void BeginAnew() {
        ProfileService::Current()->UploadCurrentProfile(BackendUploadMode::NoUpload);
        ProfileService::Current()->SetReadOnly();  // Otherwise, the next save would bring the old game back.
        ProfileSlots::GetDataMapper(ProfileSlots::DEFAULT_SLOT_ID)->Delete();
        Play(std::string(ProfileSlots::DEFAULT_SLOT_ID));
    }
    void OnClickDeleteOthers() {
        const auto others = [this] {
            for (const auto& slot : Used())
                if (!slot.IsPlayed()) ProfileSlots::GetDataMapper(slot.Id)->Delete();
            Fill();
        };
        Message{.Title = "Delete All",
                .Text = "Do you want to delete all saves except the active?",
                .AcceptLabel = "Delete",
                .CancelLabel = "Cancel",
                .OnAccept = {this, others},
                .OnCancel = Message::Nothing()}
            .Show();
    }

    Handle<List> slots_;
};
const InTemplates<ProfileCheatSheetWindow, Popup> registered("ProfileCheatSheetWindow");
}  // namespace
