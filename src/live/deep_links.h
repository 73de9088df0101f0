// Links that open the game: "candlewren://promocode?name=WREN". Each waits until the game is played and somebody has
// dealt with it to the end; those that wait are kept with the profile.
//
// The first handler that a link concerns gets it as it arrives, and again at each start of the board. It works through
// queued actions, so it finds its link anew by Pending(), and ends it with Consume().
#pragma once
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "profile/saved_part.h"

struct DeferredLink {
    std::string OriginalLink;  // as it came; two links of one text are the same
    std::string Payload;       // what its handler keeps with it
    int Flags = 0;
    void Describe(Members& m) { m("Link", OriginalLink)("Payload", Payload)("Flags", Flags); }

    std::vector<std::string> Path;  // the host is its first step
    OrderedMap<std::string, std::string> Params;
    bool LoadedFromSave = false;

    std::string GetParam(std::string_view name) const;
    std::string LastPathStep() const { return Path.empty() ? "" : Path.back(); }
    bool HasFlag(int flag) const { return (Flags & flag) == flag; }

    static std::optional<DeferredLink> Parse(std::string_view text);     // none for what is no such link
    static std::optional<DeferredLink> Create(std::string_view notice);  // as the platform tells of it

    // Stands for a link that the platform could not read. The player is told, and it is never kept.
    static constexpr auto ONE_LINK_ERROR = "OneLinkError";
    bool IsError() const { return OriginalLink == ONE_LINK_ERROR; }
};

class DeepLinkHandler : public Object {
public:
    virtual bool CanHandle(const DeferredLink& link) const = 0;   // it is its business
    virtual bool CanExecute(const DeferredLink& link) const = 0;  // and now is the time
    virtual void Execute(DeferredLink& link) = 0;
    // With her, to whichever island she plays next. Else it stays with the one whose save keeps it.
    virtual bool GoesAlong(const DeferredLink&) const { return true; }
};

class DeepLinkManager : public Object {
public:
    void Init();  // listens to the platform
    void AddHandler(std::shared_ptr<DeepLinkHandler> handler) { handlers_.push_back(std::move(handler)); }

    void LoadFromSaveAndRun();  // the game is played from now on
    void Stop();                // until then again; what waits is in the profile, or goes along
    bool IsRunning() const { return running_; }

    const std::vector<std::shared_ptr<DeferredLink>>& PendingLinks() const { return pending_; }
    DeferredLink* Pending(std::string_view original) const;  // none: it is over
    void Consume(std::string_view original);
    void OnDeepLinkReceived(const std::string& notice);

private:
    void Add(DeferredLink link);
    void HandleAll();
    Handle<DeepLinkHandler> HandlerOf(const DeferredLink& link) const;  // none: it is nobody's business
    std::vector<std::shared_ptr<DeferredLink>> pending_;
    std::vector<std::shared_ptr<DeferredLink>> go_along_;  // to the next island: she may have chosen another
    std::vector<std::shared_ptr<DeepLinkHandler>> handlers_;
    bool running_ = false;
};
class DeepLinkService : public QvService<DeepLinkManager> {};

struct DeepLinkSaveComponent : SavedPart<DeepLinkSaveComponent> {
    std::vector<DeferredLink> Items;
    struct TakenCode {  // a promo code, and the id under which the service gave its present
        std::string Code, Player;
        void Describe(Members& m) { m("Code", Code)("Player", Player); }
    };
    std::vector<TakenCode> TakenCodes;
    void Describe(Members& m) override { m("DeepLinks", Items)("TakenCodes", TakenCodes); }
    void Collect() override;
};
