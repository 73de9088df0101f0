// Letters of the publisher to the player: news, presents, links. They are fetched at the start, every five minutes and
// whenever the player comes back; what she did with each is saved, and told to the service, which then forgets those
// that are done. Where no server is set there is no manager, and nothing leads to an inbox.
//
//     if (const auto inbox = WickeryService::Current()) inbox->GetActualMessagesCount(true);
#pragma once
#include <map>
#include "core/service.h"
#include "economy/earned.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"
#include "profile/saved_part.h"
#include "publisher/wickery_provider.h"

struct WickerySaveComponent : SavedPart<WickerySaveComponent> {
    std::vector<WickeryMessageSaveItem> Items;
    void Describe(Members& m) override;  // an unreadable one is left out
    void Collect() override;
};

class WickeryManager : public Object {
public:
    static constexpr double REFRESH_INTERVAL = 300;  // seconds
    using Letter = std::shared_ptr<WickeryMessageDef>;

    void AddProvider(std::shared_ptr<WickeryDataProvider> provider);  // the publisher first
    void Init();
    void RequestMessages();
    void RestoredFromBackground();  // asks for letters, unless it has lately

    bool IsAllProvidersInited() const { return inited_; }  // letters have come, or it is known that there are none
    std::vector<Letter> GetActualMessages() const;         // that this player is to see now, the oldest delivery first
    int GetActualMessagesCount(bool unread_only) const;
    std::vector<WickeryMessageSaveItem> GetItemsForSave() const;

    void ReportImpression(const WickeryMessageDef& letter);  // she saw it in the list,
    void MarkViewed(WickeryMessageDef& letter);              // opened it,
    // and did what it is for. Its present is hers when this returns, once; none for a letter that was used before.
    std::shared_ptr<Earned> Consume(WickeryMessageDef& letter);
    // The same, unless the service no longer has the letter: she may have used it on another device. One that doesn't
    // answer soon keeps nobody from her present.
    void Claim(const WickeryMessageDef& letter, Later<std::shared_ptr<Earned>> done);

    bool AllowRefresh = false;              // false: none come and none go, for as long as they are looked at
    Signal<> OnMessagesListUpdated;         // also when some were read
    Signal<bool> OnRequestMessageComplete;  // false: the service didn't answer, or talked nonsense
    Signal<> OnAllProvidersInited;          // once

private:
    void RequestData(WickeryDataProvider& from);
    WickeryDataProvider& SourceOf(const WickeryMessageDef& letter) const;
    void OnMessagesReceived(WickeryDataProvider& from, const WickeryDataProvider::Letters& letters);
    void OnMessageRequestFailed(const WickeryDataProvider& from, const std::string& error);
    static void OnReportActionFailed(WickeryDataProvider& to, const std::string& error);
    void RevalidateMessages(WickeryDataProvider& from, const WickeryDataProvider::Letters& incoming);
    void TakeUp(const Letter& letter);
    void ConsumeOldNews();
    void ReportAction(const WickeryMessageDef& letter, bool (*which)(const std::string& type));
    void ReportCTA(const WickeryMessageDef& letter);
    void SaveAndReport(const Letter& letter);
    void SettleClaims(const WickeryDataProvider& from,
                      const WickeryDataProvider::Letters* letters);  // none: nobody says
    void Settle(const std::string& id, bool is_there);

    std::vector<std::shared_ptr<WickeryDataProvider>> providers_;
    OrderedMap<std::string, Letter> messages_;                      // by id
    OrderedMap<std::string, WickeryMessageSaveItem> not_here_;      // saved, or used lately
    std::map<std::string, Later<std::shared_ptr<Earned>>> claims_;  // by id: the service hasn't answered yet
    DateTime last_request_;
    Connection internet_;
    bool inited_ = false;
};
class WickeryService : public QvService<WickeryManager> {};
