/** All icons that screens can import, in alphabetical order. */
export const iconNames = `
  ActionButton AddButton AddColorEffectIcon AddIcon Air AirPuvraConnected AirPuvraConnectedUpdate
  AirPuvraFilterUsage AirPuvraHelpCenterIcon AirPuvraLedNoConnection AirPuvraSceneIcon AirQualityIcon
  AirQualityShowOnSlider AlexaHistory Arrow ArrowLine ArrowRight ArrowRightV2 Attic AutomaticMode
  AutomationEmptyView Back Backspace Balcony Bathroom Battery Bbq Bed Bedroom Bulb BulbError BulbIcon
  BulbNoConnection BulbUpdate Car Carport CheckIcon CircularProgress Clean Closet Clothing
  CloudConnectionOfflineIcon CloudWarning Cold CollapseIcon CollapseIconV2 ColorSource Computer Cooking
  CopyIcon CopyIconV2 Default DefaultSP DeviceEmptyView DeviceHub DiningRoom Dock Door Downstairs DragDropIcon
  Driveway DurationSmallIcon DurationTimeIcon E27NoConnection Eco Edge EditIcon ExpandIcon ExpandIconV2
  ExternalLink Family Fan FanPowerLevel1 FanPowerLevel2 FanPowerLevel3 Filter FilterIcon FilterNotFound Fire
  Fireplace FishFeederIcon Focus FoodAmountIcon FreshWaterFilterIcon Frontdoor Game Garage GarageSceneIcon
  Garden GardenSceneIcon Gohome GoogleHistory GroupEmptyView Gym Hallway Home ImportColorEffectIcon InfoIcon
  InfoIconV2 InsertFilterIcon IntervalIcon JoyStickBack JoyStickForward JoyStickLeft JoyStickRight
  KebabMenuIcon KidsRoom Kitchen LampHelpCenterIcon LampSceneIcon Laundry LaundrySceneIcon
  LedBandixHelpCenterIcon LedShieldFactoryReset LiftMyGloWIcon LiftMyGlowDiscoveryIcon LivingRoom LockIcon
  Lounge MainBrush ManualHistory MarvoAlexa MarvoAppHistory MarvoCompabilityCheckIcon
  MarvoCompabilityCloseIcon MarvoGoogle MarvoPaperBin MarvoSettingsIcon MarvoUtilAdd MarvoUtilBack
  MarvoUtilClose Max Maxx Med Meeting MenuIcon MicrophoneIconOff MicrophoneIconOn Motherbaby Music
  MusicNoteIcon MusicSyncBack MusicSyncColorSourceIcon MusicSyncEmptyView MusicSyncSensitivityIcon
  MusicSyncWaveIcon MyMarvoHomeScreenIcon Nature Night NoImageIcon Nursery Office OutdoorAirQualityIcon
  Outside PaperBin PauseButton PauseIcon PauseSound Pc Pet PetMode Play PlayButton PlayIcon PlayScenario
  PlaySound Pool Porch PreviewIcon Quick RGBIcon Reading RoomBulb RoomEmptyView RoomIcon RoutineEmptyView
  RoutineHistory RoutineItemIcon Select SelectedPresetCheck Sensitivity SettingsIcon Shop Shower Sidebrush
  Sink SiriHistory SleepMode Smart Smell Smoking Sound SoundTask Sport Spot Staircase Star StarRating
  StopScenario Storage Studio SurfaceEco SwitchCard SwitchColorWheel SwitchTemperatureSlider TabIcon
  TaskForLamp TaskForVacuumCleaner TaskIconRoutine TaskIconSun Terrace TimerEmptyView TimerItemIcon Toilet
  Topfloor TovraAlexa TovraGoogle TransitionTimeIcon TrashIcon TrophyRating TurnOff TurnOffWarning TurnOn
  TurnOnSecondary TurnOnWarning Tv UnLockIcon Undo Upstairs UserIcon UtilAdd UtilClose UtilCloseChart UtilEye
  UtilEyePasive UtilOpenChart UtilRight VIcon VacuumCleanerHelpCenterIcon VacuumIcon VacuumNoConnection
  VacuumPause VacuumPlay VacuumUpdatePause VacuumUpdatePlay Wakeup Wash WaterFilterIcon
  WaterFountainFilterQrCodeManualInput WaterFountainIcon WaterFountainNoConnection WaterFountainUpdateIcon
  WaterFountainWaterFilter WeatherIcon01D WeatherIcon01M WeatherIcon01N WeatherIcon02D WeatherIcon02M
  WeatherIcon02N WeatherIcon03D WeatherIcon03M WeatherIcon03N WeatherIcon04 WeatherIcon05D WeatherIcon05M
  WeatherIcon05N WeatherIcon06D WeatherIcon06M WeatherIcon06N WeatherIcon07D WeatherIcon07M WeatherIcon07N
  WeatherIcon08D WeatherIcon08M WeatherIcon08N WeatherIcon09 WeatherIcon10 WeatherIcon11 WeatherIcon12
  WeatherIcon13 WeatherIcon14 WeatherIcon15 WeatherIcon20D WeatherIcon20M WeatherIcon20N WeatherIcon21D
  WeatherIcon21M WeatherIcon21N WeatherIcon22 WeatherIcon23 WeatherIcon24D WeatherIcon24M WeatherIcon24N
  WeatherIcon25D WeatherIcon25M WeatherIcon25N WeatherIcon26D WeatherIcon26M WeatherIcon26N WeatherIcon27D
  WeatherIcon27M WeatherIcon27N WeatherIcon28D WeatherIcon28M WeatherIcon28N WeatherIcon29D WeatherIcon29M
  WeatherIcon29N WeatherIcon30 WeatherIcon31 WeatherIcon32 WeatherIcon33 WeatherIcon34 WeatherIcon40D
  WeatherIcon40M WeatherIcon40N WeatherIcon41D WeatherIcon41M WeatherIcon41N WeatherIcon42D WeatherIcon42M
  WeatherIcon42N WeatherIcon43D WeatherIcon43M WeatherIcon43N WeatherIcon44D WeatherIcon44M WeatherIcon44N
  WeatherIcon45D WeatherIcon45M WeatherIcon45N WeatherIcon46 WeatherIcon47 WeatherIcon48 WeatherIcon49
  WeatherIcon50 WifiStrengthBad WifiStrengthExcellent WifiStrengthGood WifiStrengthOk Work
`
  .trim()
  .split(/\s+/);
