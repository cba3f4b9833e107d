import { expect, it } from 'vitest';
import * as icons from './index';

// The picture gallery shows whatever the index contains, so nothing else would fail if one of these were lost. The type
// check finds all others, because screens or tests import them.
const iconsOfGallery = [
  'AirPuvraFilterUsage',
  'AlexaHistory',
  'ArrowLine',
  'ArrowRightV2',
  'CloudWarning',
  'CollapseIconV2',
  'CopyIconV2',
  'FishFeederIcon',
  'FreshWaterFilterIcon',
  'GoogleHistory',
  'InfoIcon',
  'InfoIconV2',
  'IntervalIcon',
  'LedShieldFactoryReset',
  'ManualHistory',
  'MarvoAlexa',
  'MarvoAppHistory',
  'MarvoCompabilityCheckIcon',
  'MarvoCompabilityCloseIcon',
  'MarvoGoogle',
  'MarvoPaperBin',
  'MarvoSettingsIcon',
  'MarvoUtilAdd',
  'MarvoUtilBack',
  'MarvoUtilClose',
  'MyMarvoHomeScreenIcon',
  'RoutineHistory',
  'SelectedPresetCheck',
  'SiriHistory',
  'StarRating',
  'TrophyRating',
  'UtilAdd',
  'UtilCloseChart',
  'UtilOpenChart',
  'WaterFilterIcon',
  'WaterFountainFilterQrCodeManualInput',
  'WaterFountainNoConnection',
  'WaterFountainUpdateIcon',
  'WaterFountainWaterFilter',
  'WeatherIcon04', // for all weather icons, which screens import from another file
];

it('the index contains the icons that only the picture gallery shows', () => {
  const missing = iconsOfGallery.filter((name) => !(name in icons));
  expect(missing).toEqual([]);
});
