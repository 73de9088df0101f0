#include "engine/scene/animator.h"
#include "engine/system/random.h"

static const InTemplates<Animator> animator("Animator");
static const InTemplates<ClipPlayer> clip_player("ClipPlayer");

template <class T>
static Fields<T>& DescribeClip(Fields<T>& f) {
    return f.Field("seconds", &T::seconds)
        .Field("loop", &T::loop)
        .Field("anywhere", &T::anywhere)
        .Field("ease", &T::ease)
        .Field("tracks", &T::tracks);
}
void MotionClip::Describe(Fields<MotionClip>& f) { DescribeClip(f); }
void Motion::State::Describe(Fields<State>& f) { DescribeClip(f).Field("ways", &State::ways); }
void Motion::Transition::Describe(Fields<Transition>& f) {
    f.Field("to", &Transition::to)
        .Field("when", &Transition::when)
        .Field("least", &Transition::least)
        .Field("most", &Transition::most);
}
void Motion::Describe(Fields<Motion>& f) {
    f.Field("start", &Motion::start).Field("states", &Motion::states).Field("ways", &Motion::ways);
}
void Animator::Describe(Fields<Animator>& f) {
    f.Field("motion", &Animator::motion_)
        .Field("runs", &Animator::runs)
        .Field("OnEnter", &Animator::OnEnter)
        .Field("OnExit", &Animator::OnExit);
}
void ClipPlayer::Describe(Fields<ClipPlayer>& f) {
    f.Field("clip", &ClipPlayer::clip_).Field("plays", &ClipPlayer::plays);
}

Time MotionClip::StartTime() const { return anywhere ? Micro(Random::Shared().Part() * seconds) : 0; }

BoundClip::AnimatedField BoundClip::Find(std::string_view name, const MotionClip::Track& track, SceneObject& top) {
    const auto slash = name.rfind('/');
    const auto path = slash == name.npos ? "." : name.substr(0, slash);
    const auto field = slash == name.npos ? name : name.substr(slash + 1);
    SceneObject* part = fields::FindObject(top, path);
    if (!part) throw TemplateError("there is no object '" + std::string(path) + "'");
    AnimatedField m{&track, part, AnimatedField::Field, {}, {}};
    if (field == "position") m.what = AnimatedField::Position;
    else if (field == "turn") m.what = AnimatedField::Turn;
    else if (field == "scale") m.what = AnimatedField::Scale;
    else if (field == "on") m.what = AnimatedField::On;
    else m.owner = (m.numbers = fields::FindNumbers(*part, field)).owner;
    return m;
}
void BoundClip::Check(const MotionClip& clip, SceneObject& top) {
    if (Micro(clip.seconds) <= 0) throw TemplateError("the length of a clip must be above 0 seconds");
    for (auto& [name, track] : clip.tracks) {
        Find(name, track, top);
        if (track.empty()) throw TemplateError(name + " has no keys");
        for (std::size_t i = 0; i < track.size(); ++i)
            if (track[i].size() < 2 || track[i].size() > 5 || (i > 0 && track[i][0] <= track[i - 1][0]))
                throw TemplateError(name + ": keys must be [seconds, value...], sorted by time");
    }
}
void BoundClip::Bind(const MotionClip& clip, SceneObject& top) {
    clip_ = &clip;
    fields_.clear();
    for (auto& [name, track] : clip.tracks) {
        try {
            fields_.push_back(Find(name, track, top));
        } catch (const TemplateError&) {}  // Skip tracks whose object was removed after the template was read.
    }
}
void BoundClip::Show(Time moment) const {
    if (!clip_) return;
    const MotionClip& clip = *clip_;
    const Time length = Micro(clip.seconds);
    const Time at = clip.loop ? moment % length : std::min(moment, length);
    // Switching an object on or off may run code that calls Bind() with another clip. Then skip the other tracks of
    // this clip.
    for (std::size_t i = 0; clip_ == &clip && i < fields_.size(); ++i)
        fields_[i].Show(static_cast<float>(static_cast<double>(at) / 1e6), clip.ease);
}

void BoundClip::AnimatedField::Show(float t, Ease::Fn ease) const {
    auto* o = part.Get();
    if (!o || (what == Field && !owner)) return;
    auto b = std::ranges::find_if(*track, [&](auto& key) { return key[0] > t; });
    const auto& next = b == track->end() ? track->back() : *b;
    const auto& last = b == track->begin() ? next : *(b - 1);
    if (what == On) return o->SetActive(last[1] != 0);

    const double k = &next == &last ? 0 : ease((t - last[0]) / (next[0] - last[0]));
    // Returns false if no value has changed: then nothing has to be redrawn.
    const auto move = [&](float* value, int count) {
        bool moves = false;
        for (int i = 0; i < count; ++i) {
            const auto at = [&](const std::vector<float>& key) {
                const auto n = static_cast<std::size_t>(i) + 1;
                return key.size() == 2 ? key[1] : n < key.size() ? key[n] : value[i];
            };
            const auto now = static_cast<float>(at(last) + (at(next) - at(last)) * k);
            moves |= std::exchange(value[i], now) != now;
        }
        return moves;
    };
    if (what == Field) {
        if (move(numbers.first, numbers.count)) owner->OnFieldsAnimated();
        return;
    }
    Vec3 v = what == Position ? o->Position() : what == Turn ? o->Turn() : o->Scale();
    float all[] = {v.x, v.y, v.z};
    if (!move(all, 3)) return;
    v = {all[0], all[1], all[2]};
    if (what == Position) o->SetPosition(v);
    else if (what == Turn) o->SetTurn(v);
    else o->SetScale(v);
}

void Animator::OnRead() {
    if (!motion_) throw TemplateError("the field 'motion' is missing");
    const auto known = [&](const std::string& state) {
        if (!Has(state)) throw TemplateError("there is no state '" + state + "'");
    };
    known(motion_->start);
    for (auto& way : motion_->ways) known(way.to);
    for (auto& [name, state] : motion_->states) {
        BoundClip::Check(state, *Owner());
        for (auto& way : state.ways) known(way.to);
    }
}
void Animator::OnEnabled() {
    if (motion_) Play(motion_->start);
}
void Animator::OnDisabled() {
    state_.clear();
    triggers_.clear();
    values_.clear();
}
void Animator::ResetTrigger(std::string_view name) {
    if (const auto t = triggers_.find(name); t != triggers_.end()) triggers_.erase(t);
}
double Animator::Seconds(std::string_view state) const { return Has(state) ? motion_->states.at(state).seconds : 0; }

void Animator::Play(std::string_view name, double from) {
    if (!Has(name)) return LogBook::Warning(Owner()->name + " has no state '" + std::string(name) + "'");
    const auto& [key, state] = *motion_->states.find(name);
    const std::string old_state = std::exchange(state_, key);
    time_ = from > 0 ? Micro(from * state.seconds) : state.StartTime();
    clip_.Bind(state, *Owner());
    clip_.Show(time_);
    if (old_state == state_) return;
    if (!old_state.empty()) OnExit(old_state);
    // OnExit may have started another state. Then that state's OnEnter was already raised.
    if (state_ == key) OnEnter(key);
}
void Animator::Update() {
    if (!runs || state_.empty()) return;
    time_ += Micro(Clock::Delta());
    clip_.Show(time_);
    if (state_.empty()) return;  // The clip may have switched off this object, which clears `state_`.
    for (auto* ways : {&motion_->ways, &motion_->states.at(state_).ways})
        for (auto& way : *ways)
            if (IsDue(way)) return Play(way.to);
}
bool Animator::IsDue(const Motion::Transition& way) {
    if (way.when.empty()) {
        const MotionClip& clip = motion_->states.at(state_);
        return !clip.loop && time_ >= Micro(clip.seconds);
    }
    if (triggers_.erase(way.when) > 0) return true;
    const auto value = values_.find(way.when);
    if (value == values_.end() || way.to == state_) return false;
    if (!way.least && !way.most) return value->second != 0;
    return value->second >= way.least.value_or(-HUGE_VALF) && value->second <= way.most.value_or(HUGE_VALF);
}

void ClipPlayer::OnRead() {
    if (!clip_) throw TemplateError("the field 'clip' is missing");
    BoundClip::Check(*clip_, *Owner());
}
void ClipPlayer::OnEnabled() {
    if (clip_) bound_clip_.Bind(*clip_, *Owner());
    if (plays && !playing_) Play();
}
void ClipPlayer::Play() {
    time_ = clip_ ? clip_->StartTime() : 0;
    playing_ = true;
}
void ClipPlayer::Update() {
    if (!playing_ || !clip_) return;
    time_ += Micro(Clock::Delta());
    bound_clip_.Show(time_);
    if (!clip_->loop && time_ >= Micro(clip_->seconds)) Stop();
}
