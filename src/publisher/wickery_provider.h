// Where letters come from: the publisher's service, a player's friends, or a file. Each delivers all that it has for
// her, and is told what she did with them.
#pragma once
#include <filesystem>
#include "engine/base/later.h"
#include "publisher/wickery_message.h"

class WickeryDataProvider : public Object {
public:
    using Letter = std::shared_ptr<WickeryMessageDef>;
    using Letters = OrderedMap<std::string, Letter>;  // by id; none: it is there, but can't be shown

    explicit WickeryDataProvider(int id) : ProviderId(id) {}
    virtual void RequestData() = 0;  // ends with one of the first two, on a later frame
    Later<const Letters&> OnReceived;
    Later<const std::string&> OnRequestFailed, OnReportFailed;
    virtual void ReportMessageAction(const WickeryMessageDef& letter, const std::string& action) = 0;

    const int ProviderId;  // stands in saves
    bool IsInited = false;
    bool IsUntold = true;  // may not know of all that are done: the game ended, or the wire was cut

protected:
    void Receive(const std::string& text);  // as the publisher's service writes them
};

std::shared_ptr<WickeryDataProvider> LettersOfPublisher();
std::shared_ptr<WickeryDataProvider> LettersOfFriends();                         // of whoever is signed in
std::shared_ptr<WickeryDataProvider> LettersOfFile(std::filesystem::path file);  // to try them; the game has none

// She sends a friend what his letter asks for, or the same as he gave her, and is told how it went.
void AnswerFriend(const WickeryMessageDef& letter, Later<> on_sent);
