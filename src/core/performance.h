// Reports measurements, such as how long each start-up step takes. Every value has a name and a group. Report() sends
// the value at once, or keeps it for the next record of its group. Only builds with `cmake -DMEASUREMENTS=ON` send
// records, to the address in qv/performance.settings.res. `./test --server` receives them at
// http://127.0.0.1:8100/v1/record.
#pragma once
#include <map>
#include <optional>
#include <set>
#include "core/service.h"
#include "engine/base/json_fwd.h"

class Outbox;

class PerformanceAnalyzer : public Object {
public:
    static const bool kIsBuiltIn;
    enum class Send { Now, WithTheNext };  // WithTheNext: sent together with the next value of its group.
    static void Report(std::string_view key, double value, std::string_view group, Send when = Send::Now);

    explicit PerformanceAnalyzer(std::string url);
    ~PerformanceAnalyzer() override;
    void Add(std::string_view key, double value, std::string_view group, Send when = Send::Now);
    // Like Add(), but does nothing if the group was already sent.
    void AddOnce(std::string_view key, double value, std::string_view group);
    static std::string ValidateKey(std::string_view key);  // "Profile Init Component" becomes "Profile".

    struct Frames {  // Frames per second.
        double Average = 0, Min = 0, Max = 0;
    };
    // Only set while the FPS meter is running. If it is set, records also include frame rates and memory use.
    static inline std::optional<Frames> frames;

private:
    std::shared_ptr<Outbox> outbox_;
    std::map<std::string, Json> groups_;
    std::set<std::string> stacked_, sent_;
};
class PerformanceService : public QvService<PerformanceAnalyzer> {};
