// Measurements, for who makes the game faster: named values that add up to a record for each group. The start reports
// how long its steps take. Only builds that ask for it send any (cmake -DMEASUREMENTS=ON), to the address in
// qv/performance.settings.res. `./test --server` takes them at http://127.0.0.1:8100/v1/record.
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
    enum class Send { Now, WithTheNext };  // of its group
    static void Report(std::string_view key, double value, std::string_view group, Send when = Send::Now);

    explicit PerformanceAnalyzer(std::string url);
    ~PerformanceAnalyzer() override;
    void Add(std::string_view key, double value, std::string_view group, Send when = Send::Now);
    void AddOnce(std::string_view key, double value, std::string_view group);  // nothing more once the group was sent
    static std::string ValidateKey(std::string_view key);                      // "Profile Init Component" is "Profile"

    struct Frames {  // a second
        double Average = 0, Min = 0, Max = 0;
    };
    static inline std::optional<Frames> frames;  // while somebody counts them, and then the memory is told, too

private:
    std::shared_ptr<Outbox> outbox_;
    std::map<std::string, Json> groups_;
    std::set<std::string> stacked_, sent_;
};
class PerformanceService : public QvService<PerformanceAnalyzer> {};
