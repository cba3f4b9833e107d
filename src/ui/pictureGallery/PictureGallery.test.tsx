import { describe, expect, it } from 'vitest';
import * as animations from '#/animations';
import * as icons from '#/icons';

// The gallery shows whatever these indexes contain, so nothing else would fail if one of the following pictures were lost. The
// type check finds all others, because screens or tests import them.
describe('the picture gallery shows', () => {
  it('the animations that no screen uses', () => {
    const unused = [
      'COMPLETED_VACUUM',
      'MUSIC_SYNC_DISCO_ACTIVE',
      'MUSIC_SYNC_DISCO_INACTIVE',
      'MUSIC_SYNC_NOTE',
    ];

    expect(unused.filter((name) => !(name in animations))).toEqual([]);
  });

  it('the icons that no screen uses', () => {
    const unused = [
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

    expect(unused.filter((name) => !(name in icons))).toEqual([]);
  });
});
