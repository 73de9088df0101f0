#include "devtools/tools.h"
#include <fnmatch.h>
#include <algorithm>
#include <optional>
#include "app/start_graph.h"
#include "app/switches.h"
#include "board/piece_type.h"
#include "core/localization.h"
#include "core/log_forwarder.h"
#include "devtools/board_tools.h"
#include "devtools/cell_labels.h"
#include "devtools/fps_meter.h"
#include "devtools/ground_tuner.h"
#include "devtools/piece_lists.h"
#include "devtools/plumbing.h"
#include "engine/system/preferences.h"
#include "profile/profile_service.h"
#include "profile/user_profile.h"
#include "quests/quest_dialogs.h"
#include "tutorial/main_screen.h"
#include "tutorial/progress.h"
#include "ui/ui_manager.h"

namespace {
std::string Here() { return std::string(ProfileService::Current()->CurrentProfile()->PlayedFieldName()); }
auto Open(const char* window) {
    return [window] { UIService::Current()->ShowWindow(window); };
}
auto GoTo(std::string_view island) {
    return [island] { ReloadScene(std::string(island)); };
}
ToolSwitch Labels(const char* name, CellLabels::Text text) {
    return {name, [text] { return CellLabels::AreShown(text); }, [text](bool on) { CellLabels::Show(text, on); }};
}

// Key of the setting for the log file. True means on, despite the name.
constexpr auto kLog = "DEBUG_LOGGER_DISABLED";
auto& log_file = *new std::optional<LogForwarder>;  // Never freed: it logs until the program ends.
void WriteLog(bool on) {
    if (!on) log_file.reset();
    else if (!log_file) log_file.emplace();
}
const AddOn log_from_the_start("--dev", [] { WriteLog(Preferences::Bool(kLog, true)); });
}  // namespace

const std::vector<Tool>& Tools() {
    using enum Tool::Kind;
    static const std::vector<Tool> all{
        {Sheet, "Pieces", Open("PiecesCheatSheetWindow")},
        {Sheet, "Currencies", Open("CurrencyCheatSheetWindow")},
        {Sheet, "Quests", Open("QuestCheatSheetWindow")},
        {Sheet, "Categories", Open("FilterCheatSheetWindow")},
        {Sheet, "Find a cell", Open("FindCellCheatSheetWindow")},
        {Sheet, "Profiles", Open("ProfileCheatSheetWindow")},
        {Sheet, "A/B tests", Open("AbTestCheatSheetWindow")},
        {Sheet, "Bundles", Open("AssetBundlesDebugWindow")},
        {Sheet, "System", Open("SystemDevParamsWindowWindow")},
        {Sheet, "Social", Open("SocialTestWindow")},
        {Board, "Merge 3", [] { AutoMerge(3); }},
        {Board, "Merge 5", [] { AutoMerge(5); }},
        {Board, "Collect fruit", CollectIngredients},
        {Board, "Clear pieces", RemoveTrash},
        {Board, "Finish quest", CompleteFirstQuest},
        {Board, "Next level", AddExperience},
        {Board, "Firefly", SpawnFireflies},
        {Board, "Air ship", SpawnAirShip},
        {Board, "Video ad", ViewAd},
        {Board, "All quests", ShowAllQuests},
        {Board, "Frame rate", FpsMeter::ShowMore},
        {Board, "Free memory", FreeMemory},
        {Board, "Ten messages", QueueTenMessages},
        {Board, "Notices now", ShowNotices},
        {Board, "All notices", ShowAllNotices},
        {Island, "Reload", [] { ReloadScene(Here()); }},
        {Island, "Home island", GoTo(GameFieldNames::MAIN_FIELD_NAME)},
        {Island, "Island 1", GoTo(GameFieldNames::EVENT1_FIELD_NAME)},
        {Island, "Island 2", GoTo(GameFieldNames::EVENT2_FIELD_NAME)},
        {Island, "Island 3", GoTo(GameFieldNames::EVENT3_FIELD_NAME)},
        {Danger, "Reset islands", ResetIslands},
    };
    return all;
}

std::vector<Tool> FindTools(const std::string& typed) {
    constexpr std::size_t kMostPieces = 12;
    std::vector<Tool> found;
    std::ranges::copy_if(Tools(), std::back_inserter(found),
                         [&](auto& tool) { return IsLike("*" + typed + "*", tool.Name); });
    auto pieces = FindPieces(typed);
    pieces.resize(std::min(pieces.size(), kMostPieces));
    for (const int piece : pieces) {
        const auto& id = PieceType::Parse(piece);
        found.push_back({Tool::Kind::Board, id + " " + LocalizationService::Get("piece.name." + id, ""),
                         [piece] { BringPieces(piece, 1); }});
    }
    return found;
}

const std::vector<ToolSwitch>& ToolSwitches() {
    static const std::vector<ToolSwitch> all{
        {"Talks", [] { return QuestDialogs::IsEnabled; }, [](bool on) { QuestDialogs::IsEnabled = on; }},
        {"Lessons", [] { return TutorialDataManager::IsEnabled; },
         [](bool on) {
             TutorialDataManager::IsEnabled = on;
             MainScreen::Reset();
             ReloadScene(Here());
         }},
        {"Log file", [] { return log_file.has_value(); },
         [](bool on) {
             Preferences::Set(kLog, on);
             WriteLog(on);
         }},
        Labels("Cells", CellLabels::Place),
        Labels("Locks", CellLabels::Lock),
        Labels("Names", CellLabels::Name),
        {"Connectors",
         [] {
             const auto ground = CellsMeshDebuger::Here();
             return ground && ground->look.has_connectors;
         },
         [](bool on) {
             if (const auto ground = CellsMeshDebuger::Here()) ground->look.has_connectors = on;
         }},
    };
    return all;
}

bool IsLike(std::string mask, const std::string& text) {
    std::ranges::replace(mask, ' ', '*');
    return fnmatch(mask.c_str(), text.c_str(), FNM_CASEFOLD) == 0;
}
