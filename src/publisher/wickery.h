// The player's inbox: letters from the publisher and from friends, with news, presents and links. Letters are requested
// at the start and then every five minutes. The game saves what the player does with each letter, and reports it to the
// sender's service, which deletes used letters.
//
// Without a server address for the inbox, there is no manager, and the main window has no inbox button.
//
//     if (const auto inbox = WickeryService::Current()) inbox->GetActualMessagesCount(true);
#pragma once
#include <map>
#include "core/service.h"
#include "economy/earned_rewards.h"
#include "engine/base/signal.h"
#include "engine/system/time.h"
#include "profile/saved_part.h"
#include "publisher/wickery_provider.h"

struct WickerySaveComponent : SavedPart<WickerySaveComponent> {
    std::vector<WickeryMessageSaveItem> Items;
    void Describe(Members& m) override;  // Skips letters that can't be read.
    void Collect() override;
};

class WickeryManager : public Object {
public:
    static constexpr double REFRESH_INTERVAL = 300;  // In seconds.
    using Letter = std::shared_ptr<WickeryMessageDef>;

    // Add the publisher's provider first: the manager only waits for the first one before it raises
    // OnAllProvidersInited.
    void AddProvider(std::shared_ptr<WickeryDataProvider> provider);
    void Init();
    void RequestMessages();
    void RestoredFromBackground();  // Requests letters if the last request is older than REFRESH_INTERVAL.

    // True after the first response of the publisher's service, even if there are no letters.
    bool IsAllProvidersInited() const { return inited_; }
    // Letters that the player can see now, in order of arrival.
    std::vector<Letter> GetActualMessages() const;
    int GetActualMessagesCount(bool unread_only) const;
    std::vector<WickeryMessageSaveItem> GetItemsForSave() const;

    void ReportImpression(const WickeryMessageDef& letter);  // Reports that the player sees the letter in the list.
    void MarkViewed(WickeryMessageDef& letter);              // Marks the letter as read. Call when the player opens it.
    // Marks the letter as used, and gives the player its present before returning. Call when the player has done what
    // the letter asks for, such as opening a link. Null if the letter was used before.
    std::shared_ptr<EarnedRewards> Consume(WickeryMessageDef& letter);
    // Like Consume(), but first asks the service whether the letter still exists: the player may have used it on
    // another device. If so, `done` gets null. If there is no response within five seconds, the player gets the
    // present.
    void Claim(const WickeryMessageDef& letter, Later<std::shared_ptr<EarnedRewards>> done);

    // False while the inbox window is open: the list of letters doesn't change then.
    bool AllowRefresh = false;
    Signal<> OnMessagesListUpdated;         // Also raised when the inbox window closes.
    Signal<bool> OnRequestMessageComplete;  // False: no response, or an unreadable one.
    Signal<> OnAllProvidersInited;          // Raised once.

private:
    void RequestData(WickeryDataProvider& from);
    WickeryDataProvider& SourceOf(const WickeryMessageDef& letter) const;
    void OnMessagesReceived(WickeryDataProvider& from, const WickeryDataProvider::Letters& letters);
    void OnMessageRequestFailed(const WickeryDataProvider& from, const std::string& error);
    static void OnReportActionFailed(WickeryDataProvider& to, const std::string& error);
    void RevalidateMessages(WickeryDataProvider& from, const WickeryDataProvider::Letters& incoming);
    void AddLetter(const Letter& letter);
    void ConsumeOldNews();
    void ReportAction(const WickeryMessageDef& letter, bool (*which)(const std::string& type));
    void ReportCTA(const WickeryMessageDef& letter);
    void SaveAndReport(const Letter& letter);
    // Completes the calls of Claim() that wait for letters from this provider. `letters`: null if the request failed.
    void SettleClaims(const WickeryDataProvider& from, const WickeryDataProvider::Letters* letters);
    void Settle(const std::string& id, bool is_there);

    std::vector<std::shared_ptr<WickeryDataProvider>> providers_;
    OrderedMap<std::string, Letter> messages_;  // By id.
    std::string letters_owner_;                 // The player's id when `messages_` were last updated.
    // States of letters that aren't in `messages_`, by id of the letter. These letters come from the save file, or the
    // service no longer sends them.
    OrderedMap<std::string, WickeryMessageSaveItem> unlisted_states_;
    // Callbacks of Claim() that wait for a response, by id of the letter.
    std::map<std::string, Later<std::shared_ptr<EarnedRewards>>> claims_;
    DateTime last_request_;
    Connection internet_;
    bool inited_ = false;
};
class WickeryService : public QvService<WickeryManager> {};
