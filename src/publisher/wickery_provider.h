// A source of letters: the publisher's service, the player's friends, or a file. Each response contains all letters
// that the source has for the player. The game reports to the source what the player does with a letter.
#pragma once
#include <filesystem>
#include "engine/base/later.h"
#include "publisher/wickery_message.h"

class WickeryDataProvider : public Object {
public:
    using Letter = std::shared_ptr<WickeryMessageDef>;
    // By id. Null: the letter exists, but this version of the game can't show it.
    using Letters = OrderedMap<std::string, Letter>;

    explicit WickeryDataProvider(int id) : ProviderId(id) {}
    virtual void RequestData() = 0;  // Calls OnReceived or OnRequestFailed, at once or later.
    Later<const Letters&> OnReceived;
    Later<const std::string&> OnRequestFailed, OnReportFailed;
    // `action`: the id of one of the letter's messageActions.
    virtual void ReportMessageAction(const WickeryMessageDef& letter, const std::string& action) = 0;

    const int ProviderId;  // Saved with each letter.
    bool IsInited = false;
    // True if the source may not know of all used letters: the game ended too early, or a report failed. The game then
    // reports them again after the next response.
    bool HasMissingReports = true;

protected:
    // `text`: JSON in the format of the publisher's service.
    void Receive(const std::string& text);
};

std::shared_ptr<WickeryDataProvider> LettersOfPublisher();
std::shared_ptr<WickeryDataProvider> LettersOfFriends();                         // Of the signed-in player.
std::shared_ptr<WickeryDataProvider> LettersOfFile(std::filesystem::path file);  // For tests.

// Sends the friend what their letter asks for, or the same gift as they sent. Tells the player whether that worked, and
// calls `on_sent` if it did.
void AnswerFriend(const WickeryMessageDef& letter, Later<> on_sent);
