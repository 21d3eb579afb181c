#include "audio/Audio.h"

void SoundFxManager::PlayUI(SoundFxType) {}
void SoundFxManager::PlayUISoundLooped(SoundFxType) {}
void SoundFxManager::StopUISoundLooped(SoundFxType) {}
void SoundFxManager::PlayWorld(SoundFxType, Vector3, bool, float, float) {}
SoundSource* SoundFxManager::PlayWorld(std::shared_ptr<const SoundClip>, Vector3, bool, float, float) { return nullptr; }
