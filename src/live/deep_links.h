// Deep links: links that open the game, such as "candlewren://promocode?name=WREN". Each link goes to the first handler
// whose CanHandle() returns true. It stays pending, and is saved with the profile, until the handler calls Consume().
// Links without a handler are dropped.
//
// Execute() is called when a link arrives, and again whenever the board is loaded. Handlers queue their work
// (core/queue.h), and the link may be gone when the work runs: look it up again with Pending().
#pragma once
#include "core/service.h"
#include "engine/base/ordered_map.h"
#include "profile/saved_part.h"

struct DeferredLink {
    std::string OriginalLink;  // The whole link. Also used as its id.
    std::string Payload;       // Payload and Flags: the handler's own data.
    int Flags = 0;
    void Describe(Members& m) { m("Link", OriginalLink)("Payload", Payload)("Flags", Flags); }

    std::vector<std::string> Path;  // The parts before the '?'. The host comes first.
    OrderedMap<std::string, std::string> Params;
    bool LoadedFromSave = false;

    std::string GetParam(std::string_view name) const;
    std::string LastPathStep() const { return Path.empty() ? "" : Path.back(); }
    bool HasFlag(int flag) const { return (Flags & flag) == flag; }

    // Null if `text` isn't a valid link, or is too long. A link needs at least one parameter.
    static std::optional<DeferredLink> Parse(std::string_view text);
    // Reads a notification of the platform: JSON with the link as "deepLinkString". Null if the link isn't valid.
    static std::optional<DeferredLink> Create(std::string_view notice);

    // OriginalLink of a link that the platform couldn't read. The player gets a message, and the link isn't saved.
    static constexpr auto ONE_LINK_ERROR = "OneLinkError";
    bool IsError() const { return OriginalLink == ONE_LINK_ERROR; }
};

class DeepLinkHandler : public Object {
public:
    virtual bool CanHandle(const DeferredLink& link) const = 0;   // True if the link belongs to this handler.
    virtual bool CanExecute(const DeferredLink& link) const = 0;  // True if Execute() may be called now.
    virtual void Execute(DeferredLink& link) = 0;
    // Called before a reload of the game, if the player is signed in and the link is already saved.
    // True: the link stays pending, even if another save is loaded next.
    // False: the link stays pending only in the save that contains it.
    virtual bool StaysForNextSave(const DeferredLink&) const { return true; }
};

class DeepLinkManager : public Object {
public:
    void Init();  // Adds the game's handlers and starts to listen for links.
    void AddHandler(std::shared_ptr<DeepLinkHandler> handler) { handlers_.push_back(std::move(handler)); }

    void LoadFromSaveAndRun();  // Call when the board is shown. Links are handled from now on.
    void Stop();                // Call before a reload. Links wait until the next LoadFromSaveAndRun().
    bool IsRunning() const { return running_; }

    const std::vector<std::shared_ptr<DeferredLink>>& PendingLinks() const { return pending_; }
    DeferredLink* Pending(std::string_view original) const;  // Null if the link isn't pending.
    void Consume(std::string_view original);
    void OnDeepLinkReceived(const std::string& notice);

private:
    void Add(DeferredLink link);
    void HandleAll();
    Handle<DeepLinkHandler> HandlerOf(const DeferredLink& link) const;  // Null if there is none.
    std::vector<std::shared_ptr<DeferredLink>> pending_;
    // Links that become pending again after a reload, even if another save is loaded.
    std::vector<std::shared_ptr<DeferredLink>> go_along_;
    std::vector<std::shared_ptr<DeepLinkHandler>> handlers_;
    bool running_ = false;
};
class DeepLinkService : public QvService<DeepLinkManager> {};

struct DeepLinkSaveComponent : SavedPart<DeepLinkSaveComponent> {
    std::vector<DeferredLink> Items;
    // A promo code whose present was received, and the player's id at that time. The player can't use the code again
    // under another id.
    struct TakenCode {
        std::string Code, Player;
        void Describe(Members& m) { m("Code", Code)("Player", Player); }
    };
    std::vector<TakenCode> TakenCodes;
    void Describe(Members& m) override { m("DeepLinks", Items)("TakenCodes", TakenCodes); }
    void Collect() override;
};
