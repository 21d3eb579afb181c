/*
 * Plays the sounds of the interface and the world, as FMOD events chosen by kind or as clips on
 * pooled sources. The static functions of SoundFxManager look up the SoundFxPlayer service at each
 * call and do nothing without one. For a kind, the service finds the entry in its configuration
 * and lets chance take one of the events. For a clip it hands out a source that has fallen silent
 * or makes another, and both pools are emptied when a scene is loaded.
 */
#include "audio/SoundFxPlayer.h"
#include "core/DependencyInjector.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/sound/Events.h"
#include "engine/sound/Sound.h"
#include "flow/States.h"

DESCRIBE_ENUM(SoundFxType, Default, Whoosh, Tab, Toggle, GameNotify, LevelUP, CashUp, CashDown, CashStop, FuelAdded, FuelDec,
              CampaginRace, ToGoRace, StartRace, FinishRace, Restart, Checkpoint, ChaperDone, UnlockStage, Risk, CarChanged,
              CarUpgradeInstalled, boosterInstallClip, TuningChanged, PaintChanged, ConteinerOpen, DrawingOpen, BoxShake, UI,
              Engine, SFX, FocusMoved, Back, Refused, CountDown, Counting);
DESCRIBE(UISoundConfiguration, FIELD(soundType), FIELD(samples));
DESCRIBE(SoundConfiguration, FIELD(soundConfigurations));

const UISoundConfiguration* SoundConfiguration::Find(SoundFxType type) const
{
    // Points into the configuration's own vector, so it is good only as long as the configuration
    // lives.
    const auto found = std::ranges::find(soundConfigurations, type, &UISoundConfiguration::soundType);
    return found == soundConfigurations.end() ? nullptr : &*found;
}

// The pool

SoundSource* AudioSourcePool::Find(const std::function<bool(const SoundSource&)>& fits) const
{
    // A source destroyed elsewhere leaves an empty reference, which is passed over and stays until
    // ReleaseAll.
    for (const Ref<SoundSource>& source : m_templatesPool)
        if (source && fits(*source))
            return source.get();
    return nullptr;
}

SoundSource& AudioSourcePool::Get()
{
    // Silence is the only sign that a source is free. Until the one handed out plays, the next
    // call can return it again.
    SoundSource* silent = Find([](const SoundSource& source) { return !source.IsPlaying(); });
    return silent ? *silent : Create();
}

SoundSource& AudioSourcePool::Create()
{
    // Without a template a bare object with a plain source has to do, so a missing resource does
    // not stop the sounds.
    SoundSource& source = m_template ? Instantiate(*m_template, m_parent.get()) : NewObject({}, m_parent.get()).Add<SoundSource>();
    source.object().name = (m_template ? m_template->object().name : "") + "(Clone)";
    m_templatesPool.emplace_back(source);
    return source;
}

void AudioSourcePool::ReleaseAll()
{
    // The list is taken out first, so the pool is already empty while its sources are being
    // destroyed.
    for (const Ref<SoundSource>& source : std::exchange(m_templatesPool, {}))
        if (source)
        {
            source->Stop();
            Destroy(source->object());
        }
}

// The service

static std::shared_ptr<SoundEvent> MakeEventOrWarn(const std::string& link)
{
    // The null is passed on after the warning, so whoever starts the event has to check it.
    std::shared_ptr<SoundEvent> event = SoundEvent::Create(link);
    if (!event)
        LogWarning("[FMOD] Not found event '" + link + "'");
    return event;
}

void SoundFxPlayer::Awake()
{
    // An empty configuration takes the place of a missing one, because the lookups use the pointer
    // without a check; each kind is then simply silent.
    m_configs = LoadResource<SoundConfiguration>("Sounds/SoundConfiguration");
    if (!m_configs)
        m_configs = std::make_shared<SoundConfiguration>();
    // The sources become children of this service's object.
    m_audioSourcesUI = {LoadResource<SoundSource>("Sounds/Sources/UI"), object()};
    m_audioSourcesWorld = {LoadResource<SoundSource>("Sounds/Sources/World"), object()};
    if (const std::shared_ptr<const SceneObject> surfaces = LoadResource<SceneObject>("Sounds/Surfaces"))
        Instantiate(*surfaces, &object());             // the tyres' clips, for cars that play clips
    m_sceneGoes = States::SceneLoadingEvent.Subscribe([this]           // not with each state: the last arrest ends the race
    {
        m_audioSourcesUI.ReleaseAll();
        m_audioSourcesWorld.ReleaseAll();
    });
}

SoundSource& SoundFxPlayer::GetSource(SoundType type)
{
    if (type == SoundType::World)
        return m_audioSourcesWorld.Get();
    SoundSource& source = m_audioSourcesUI.Get();
    // Set at each handing out, so a source that is used again follows the parameter too. Sources
    // of the world keep the priority they have.
    source.settings.priority = GlobalParams::instance().general.soundFXPriority;
    return source;
}

std::shared_ptr<SoundEvent> SoundFxPlayer::MakeOneOf(SoundFxType type)
{
    const UISoundConfiguration* kind = m_configs->Find(type);
    if (!kind || kind->samples.empty())
        return nullptr;
    // Chance draws an index below the number of samples, so a single sample is taken each time. An
    // event that is not found gives null, like a kind without samples.
    return MakeEventOrWarn(kind->samples[size_t(m_chance.Next(int(kind->samples.size())))]);
}

// Five parts that are ready at once sound as one: five copies on top of each other would only be five times as loud.
void SoundFxManager::PlayUI(SoundFxType type)
{
    SoundFxPlayer* player = DependencyInjector::Resolve<SoundFxPlayer>();
    if (!player)
        return;
    // Kept for each kind, so different kinds still sound together in one frame. -1 marks a kind
    // that has not been asked for yet.
    int& lastFrame = player->m_lastFrames.try_emplace(type, -1).first->second;
    // The exchange stores the present frame and returns the former one; equal numbers mean that
    // this kind has had its turn.
    if (std::exchange(lastFrame, Time::FrameCount()) != Time::FrameCount())
        PlayWorld(type, {});                           // the events of the interface have no place
}

void SoundFxManager::PlayWorld(SoundFxType type, Vector3 position)
{
    SoundFxPlayer* player = DependencyInjector::Resolve<SoundFxPlayer>();
    if (const std::shared_ptr<SoundEvent> event = player ? player->MakeOneOf(type) : nullptr)
    {
        // Placed before it starts, so that its beginning is heard from the right spot.
        event->SetPlace(position, {});
        event->Start();
    }
}

void SoundFxManager::PlayUISoundLooped(SoundFxType type)
{
    SoundFxPlayer* player = DependencyInjector::Resolve<SoundFxPlayer>();
    const UISoundConfiguration* kind = player ? player->m_configs->Find(type) : nullptr;
    if (!kind)
        return;
    if (kind->samples.empty())
        return LogError("Not enough clips for slidering " + ToString(type));
    // There is one slot for loops, so a new loop ends the running one, whatever its kind. This
    // comes after the checks: a kind without an entry or samples leaves the old loop alone.
    StopUISoundLooped(type);
    // A loop takes the first sample, not one by chance.
    player->m_sliderInstance = MakeEventOrWarn(kind->samples.front());
    if (player->m_sliderInstance)
        player->m_sliderInstance->Start();
}

void SoundFxManager::StopUISoundLooped(SoundFxType)
{
    SoundFxPlayer* player = DependencyInjector::Resolve<SoundFxPlayer>();
    if (!player || !player->m_sliderInstance)
        return;
    player->m_sliderInstance->Stop(StopMode::Immediate);
    player->m_sliderInstance.reset();
}

SoundSource* SoundFxManager::PlayWorld(std::shared_ptr<const SoundClip> clip, Vector3 position, bool loop, float volume, float delay)
{
    SoundFxPlayer* player = DependencyInjector::Resolve<SoundFxPlayer>();
    if (!player || !clip)
        return nullptr;
    SoundSource& source = player->GetSource(SoundFxPlayer::SoundType::World);
    source.transform().SetPosition(position);
    // A source from the pool still has the values of its last use, so clip, loop and volume are
    // each set again.
    source.clip = std::move(clip);
    source.settings.loop = loop;
    source.settings.volume = volume;
    if (delay <= 0)
        source.Play();
    return &source;
}
