#pragma once
// The list of all tables of game data. One row here makes the table, its typed reference and its place in the registry;
// its records stand in content/DB/<record>.json.
#define FOR_EACH_TABLE(TABLE)             \
    TABLE(BoosterMetaVask)                \
    TABLE(CarColorMetaVask)               \
    TABLE(CarMechanicMetaVask)            \
    TABLE(CarPresetsMetaVask)             \
    TABLE(ChapterRewardMeta)              \
    TABLE(CompensatorCoeffMetaVask)       \
    TABLE(ContainerMetaVask)              \
    TABLE(CountryPointStagesMetaVask)     \
    TABLE(EngineUpgradeMetaVask)          \
    TABLE(ForceRivalsBehaviourModelMeta)  \
    TABLE(FreeRaceMetaVask)               \
    TABLE(FreeRideMetaVask)               \
    TABLE(FreeRideRivalsDifficultyMeta)   \
    TABLE(GameStorePrivilegesMetaVask)    \
    TABLE(GameStoryHintMeta)              \
    TABLE(InventoryMetaVask)              \
    TABLE(MonologueCharacterMetaVask)     \
    TABLE(MonologueMetaVask)              \
    TABLE(NitroSetupMeta)                 \
    TABLE(PlayerCarMetaVask)              \
    TABLE(PlayerLevelMetaVask)            \
    TABLE(PlayerLevelUpDropMetaVask)      \
    TABLE(PushNoteMetaVask)               \
    TABLE(QualityMetaVask)                \
    TABLE(RaceChainMetaVask)              \
    TABLE(RivalCarMetaVask)               \
    TABLE(RivalsBehaviourModelMeta)       \
    TABLE(RivalsDifficultyMultiplierMeta) \
    TABLE(SoloStagesDifficultyModsMeta)   \
    TABLE(SpecialOfferMeta)               \
    TABLE(SpecialRaceDropMetaVask)        \
    TABLE(SpecialRaceMetaVask)            \
    TABLE(StageDifficultyMeta)            \
    TABLE(StageDropMetaVask)              \
    TABLE(StageMetaVask)                  \
    TABLE(StoreItemMetaVask)              \
    TABLE(SuspensionUpgradeMetaVask)      \
    TABLE(TimedEventMetaVask)             \
    TABLE(TransmissionUpgradeMetaVask)    \
    TABLE(UpgradeDataVask)                \
    TABLE(UpgradeMetaVask)                \
    TABLE(VIPDeliveryMetaVask)            \
    TABLE(VIPLevelsMetaVask)              \
    TABLE(WheelsUpgradeMetaVask)
