import { type ComponentType, createElement } from 'react';
import { Animated } from 'react-native';
import { describe, expect, test, vi } from 'vitest';
import { drawPage, redraw } from '#/platform/testing/drawPage';
import * as icons from './index';
import { scenePaths } from './outlines.generated';

type Properties = Record<string, unknown>;
const iconComponents = (Object.entries(icons) as [string, ComponentType<Properties>][]).filter((entry) => {
  return typeof entry[1] === 'function';
});

function draw(name: keyof typeof icons, properties: Properties = {}): SVGSVGElement {
  drawPage(createElement(iconComponents.find(([iconName]) => iconName === name)![1], properties));
  return document.querySelector('svg')!;
}
const attributes = (element: Element | null | undefined, ...names: string[]) =>
  names.map((name) => element?.getAttribute(name));

const NAMES = `
  AddButton AddIcon Arrow ArrowLine ArrowRight ArrowRightV2 Back Backspace CheckIcon CircularProgress
  CloudConnectionOfflineIcon CloudWarning CollapseIcon CollapseIconV2 CopyIcon CopyIconV2 DragDropIcon
  DurationSmallIcon DurationTimeIcon ExpandIcon ExpandIconV2 ExternalLink InfoIcon InfoIconV2 MarvoAlexa
  MarvoCompabilityCheckIcon MarvoCompabilityCloseIcon MarvoGoogle MarvoPaperBin MarvoSettingsIcon
  MarvoUtilAdd MarvoUtilBack MarvoUtilClose MenuIcon NoImageIcon PaperBin PauseButton PlayButton Select
  SettingsIcon TabIcon TovraAlexa TovraGoogle TransitionTimeIcon Undo UtilAdd UtilClose UtilCloseChart
  UtilEye UtilEyePasive UtilOpenChart UtilRight VIcon TurnOn TurnOff TurnOnWarning TurnOffWarning
  TurnOnSecondary BulbError Bulb BulbUpdate BulbNoConnection RoomBulb E27NoConnection DeviceHub
  AirPuvraLedNoConnection VacuumNoConnection VacuumPlay VacuumPause VacuumUpdatePlay VacuumUpdatePause
  Dock Battery Smart SurfaceEco Spot Edge Maxx Max DefaultSP Eco JoyStickForward JoyStickBack JoyStickLeft
  JoyStickRight MainBrush Sidebrush Filter SwitchCard SwitchColorWheel SwitchTemperatureSlider RGBIcon
  AddColorEffectIcon ImportColorEffectIcon Air Bed Car Clean Clothing Cold Cooking Door Family Fan Fire
  Fireplace Focus GarageSceneIcon GardenSceneIcon Gohome LampSceneIcon LaundrySceneIcon Med Meeting
  Motherbaby Nature Night Outside Pc Pet Play Quick Shop Shower Sink Smell Smoking Sport Star UserIcon
  Wakeup Wash Work Attic Balcony Bathroom Bbq Bedroom Carport Closet Computer Default DiningRoom
  Downstairs Driveway Frontdoor Game Garage Garden Gym Hallway Home KidsRoom Kitchen Laundry LivingRoom
  Lounge Music Nursery Office Pool Porch Reading Staircase Storage Studio Terrace Toilet Topfloor Tv
  Upstairs AirPuvraConnected AirPuvraConnectedUpdate FanPowerLevel1 FanPowerLevel2 FanPowerLevel3
  AutomaticMode SleepMode PetMode AirQualityIcon FilterIcon InsertFilterIcon FilterNotFound LockIcon
  UnLockIcon OutdoorAirQualityIcon PlayScenario StopScenario AirQualityShowOnSlider AirPuvraSceneIcon
  AirPuvraFilterUsage MusicSyncWaveIcon MusicSyncBack MusicNoteIcon MicrophoneIconOn MicrophoneIconOff
  MusicSyncColorSourceIcon ColorSource MusicSyncSensitivityIcon Sensitivity ActionButton EditIcon
  KebabMenuIcon PreviewIcon TrashIcon RoomEmptyView DeviceEmptyView GroupEmptyView TimerEmptyView
  RoutineEmptyView AutomationEmptyView MusicSyncEmptyView LiftMyGlowDiscoveryIcon LedShieldFactoryReset
  Sound PlayIcon PauseIcon PlaySound PauseSound VacuumIcon LiftMyGloWIcon TaskForLamp TaskForVacuumCleaner
  SoundTask TaskIconRoutine TaskIconSun RoutineItemIcon TimerItemIcon WifiStrengthExcellent
  WifiStrengthGood WifiStrengthOk WifiStrengthBad LampHelpCenterIcon LedBandixHelpCenterIcon
  VacuumCleanerHelpCenterIcon AirPuvraHelpCenterIcon BulbIcon RoomIcon FishFeederIcon FoodAmountIcon
  IntervalIcon SelectedPresetCheck AlexaHistory GoogleHistory MarvoAppHistory ManualHistory RoutineHistory
  SiriHistory MyMarvoHomeScreenIcon WaterFountainIcon WaterFountainNoConnection WaterFountainUpdateIcon
  WaterFountainWaterFilter WaterFountainFilterQrCodeManualInput WaterFilterIcon FreshWaterFilterIcon
  StarRating TrophyRating
`;
const WEATHER = '04 09 10 11 12 13 14 15 22 23 30 31 32 33 34 46 47 48 49 50';
const WEATHER_IN_EACH_LIGHT = '01 02 03 05 06 07 08 20 21 24 25 26 27 28 29 40 41 42 43 44 45';

test('the index exports the icons that screens import', () => {
  const names = [
    ...NAMES.trim().split(/\s+/),
    ...WEATHER.split(' ').map((number) => `WeatherIcon${number}`),
    ...WEATHER_IN_EACH_LIGHT.split(' ').flatMap((number) =>
      ['D', 'N', 'M'].map((light) => `WeatherIcon${number}${light}`),
    ),
  ];
  expect(Object.keys(icons).sort()).toEqual(names.sort());
});

test('all icons paint something inside their canvas, and all ids are unique', () => {
  const consoleError = vi.spyOn(console, 'error');
  const colors = {
    iconColor: '#111111',
    textColor: '#111111',
    inactiveTabColor: '#111111',
    iconLineColor: '#111111',
  };
  const requiredProps: Record<string, Properties> = {
    AirQualityShowOnSlider: { width: 100 },
    Battery: { ...colors, variant: 'info', percentage: 50 },
    CircularProgress: { radius: 12, strokeWidth: 2, percentage: 50 },
    MusicSyncWaveIcon: { flip: 0, colorStep: 3, displayStyle: 1 },
    TabIcon: { ...colors, iconName: 'navigation_home' },
  };
  const twice = [...iconComponents, ...iconComponents];
  drawPage(
    twice.map(([name, Icon], index) => <Icon key={name + index} {...(requiredProps[name] ?? colors)} />),
  );

  const drawings = Array.from(document.querySelectorAll('svg'));
  const unpainted = twice.filter((_, index) => {
    const canvas = drawings[index]!.getBoundingClientRect();
    return !Array.from(drawings[index]!.querySelectorAll('path, rect, circle')).some((shape) => {
      const { fill, stroke } = getComputedStyle(shape);
      const box = shape.getBoundingClientRect();
      const inside = box.right > canvas.left && box.left < canvas.right && box.bottom > canvas.top;
      return inside && (fill !== 'none' || stroke !== 'none');
    });
  });
  expect(unpainted.map(([name]) => name)).toEqual([]);
  const ids = Array.from(document.querySelectorAll('svg [id]'), ({ id }) => id);
  expect(ids.length).toBeGreaterThan(10);
  expect(new Set(ids).size).toBe(ids.length);
  expect(consoleError).not.toHaveBeenCalled();
});

describe('size and colour', () => {
  test.each([
    ['Star', {}, ['32', '32', null]],
    ['Star', { size: 0 }, ['0', '0', null]],
    ['Star', { size: 46, width: 20, viewBox: '0 0 9 9' }, ['20', '46', '0 0 9 9']],
    ['RoomIcon', { size: 64 }, ['64', '64', '0 0 32 32']],
    ['DeviceHub', { size: 32 }, ['32', '32', '0 0 40 40']],
    ['ExternalLink', { size: 54 }, ['54', '56', '0 0 27 28']],
    ['ExpandIconV2', { size: 48 }, ['48', '48', null]],
  ] as const)(
    '%s with the properties %j has the width, height and view box %j',
    (name, properties, expected) => {
      expect(attributes(draw(name, properties), 'width', 'height', 'viewBox')).toEqual(expected);
    },
  );

  test('a scene icon scales its shape, and isn’t painted without a colour', () => {
    const shape = draw('Star', { size: 46 }).querySelector('path')!;
    expect(shape.getAttribute('transform')).toBe('scale(1.4375)');
    expect(getComputedStyle(shape).fill).toBe('none');
  });
});

describe('an icon that is selected by an id', () => {
  const shapeOf = (name: keyof typeof icons, properties: Properties) => draw(name, properties).innerHTML;

  test.each([
    ['AirPuvraSceneIcon', 'icon', 'scene_garden', 'scene_star'],
    ['MenuIcon', 'icon', 'add_timer', 'add_routine'],
    ['BulbIcon', 'productId', '@tovra.lighting.rgb-cw-ww.gu10-dev', '@tovra.lighting.cw-ww.e27'],
  ] as const)('%s has a fallback for unknown ids', (name, key, known, fallback) => {
    const fallbackShape = shapeOf(name, { [key]: fallback });
    expect(shapeOf(name, { [key]: known })).not.toBe(fallbackShape);
    for (const id of ['constructor', '__proto__', known.toUpperCase(), '', undefined]) {
      expect(shapeOf(name, { [key]: id }), `${id}`).toBe(fallbackShape);
    }
  });

  test('the animated scene icon has the same shapes as the plain ones', () => {
    const plain = new Map([
      ['scene_user', 'UserIcon'],
      ['scene_garage', 'GarageSceneIcon'],
      ['scene_laundry', 'LaundrySceneIcon'],
    ]);
    for (const [icon, name] of plain) {
      const d = draw('AirPuvraSceneIcon', { icon }).querySelector('path')?.getAttribute('d');
      expect(d).toBe(scenePaths.get(icon));
      expect(d).toBe(
        draw(name as keyof typeof icons)
          .querySelector('path')
          ?.getAttribute('d'),
      );
    }
  });
});

test('the fill follows an animated colour', () => {
  const value = new Animated.Value(0);
  const animatedColor = value.interpolate({ inputRange: [0, 1], outputRange: ['#000000', '#ffffff'] });
  const shape = draw('AirPuvraSceneIcon', { animatedColor, iconColor: '#ff0000' }).querySelector('path')!;
  for (const [share, color] of [
    [0, 'rgb(0, 0, 0)'],
    [0.4, 'rgb(102, 102, 102)'],
    [1, 'rgb(255, 255, 255)'],
  ] as const) {
    value.setValue(share);
    redraw();
    expect(getComputedStyle(shape).fill).toBe(color);
  }
});

describe('icons that depend on a value', () => {
  test.each([
    [undefined, undefined],
    [Number.NaN, undefined],
    [-20, '0'],
    [100, '142'],
    [200, '292'],
    [350, '292'],
  ])('the outdoor air quality %s is marked at %s', (aqi, left) => {
    const marker = draw('AirQualityShowOnSlider', { width: 300, aqi }).querySelector('rect[width="8"]');
    expect(marker?.getAttribute('x')).toBe(left);
  });

  test('the progress ring starts at the top, and is filled by its percentage', () => {
    const svg = draw('CircularProgress', { radius: 12, strokeWidth: 2, percentage: 20 });
    expect(attributes(svg, 'width', 'height')).toEqual(['28', '28']);
    const progress = svg.querySelectorAll('circle')[1]!;
    const [length, offset] = attributes(progress, 'stroke-dasharray', 'stroke-dashoffset').map(Number);
    expect(1 - offset! / length!).toBeCloseTo(0.2);
    expect(progress.getAttribute('transform')).toBe('rotate(-90 14 14)');
  });

  test.each([
    [{ amount: 1, size: 24 }, 'M12 0A12 12 0 0 1 20.486 3.514L12 12Z'],
    [{ amount: '4' }, 'M6 0A6 6 0 1 1 6 12L6 6Z'],
    [{ amount: 8 }, 'M6 0A6 6 0 1 1 5.999 0'],
    [{ amount: 9 }, undefined],
    [{ amount: 2.5 }, undefined],
    [{}, undefined],
  ])('the food amount %j is drawn as the sector %s', (properties, sector) => {
    expect(draw('FoodAmountIcon', properties).querySelector('path')?.getAttribute('d')).toBe(sector);
  });

  const audio = (lastMagnitudeValue: number, hueValue: number, red = -1) => ({
    calculatedColor: { red, green: red, blue: red },
    lastMagnitudeValue,
    hueValue,
  });
  test.each([
    [{ displayStyle: 1, colorStep: 3 }, '#c0c0c0', '3', 1.15, 0.5, '0 0 215 150'],
    [{ displayStyle: 1, colorStep: 7 }, '#ffffff', '3', 1.15, 0.5, '0 0 215 150'],
    [{ displayStyle: 1, colorStep: 3, selectedColor: audio(10, 1) }, '#ddd', '5', 2, 1.2, '0 0 215 150'],
    [
      { displayStyle: 2, colorStep: 3, selectedColor: audio(0, 0.1, 85) },
      '#7f7f7f',
      '2',
      1.35,
      0.7,
      '200 0 215 80',
    ],
  ])(
    'the wave’s colour and size follow the sound and the settings: %j',
    (properties, color, width, scaleX, scaleY, viewBox) => {
      const svg = draw('MusicSyncWaveIcon', { flip: 0, ...properties });
      expect(attributes(svg.querySelector('path'), 'stroke', 'stroke-width')).toEqual([color, width]);
      expect(svg.getAttribute('viewBox')).toBe(viewBox);
      const { width: shownWidth, height: shownHeight } = svg.getBoundingClientRect();
      expect(shownWidth / 215).toBeCloseTo(scaleX);
      expect(shownHeight / 150).toBeCloseTo(scaleY);
    },
  );

  test('the wave moves at each render if `flip` isn’t 0', () => {
    const views = [1, 2, 3].map(() =>
      draw('MusicSyncWaveIcon', { flip: -1, colorStep: 3, displayStyle: 1 }).getAttribute('viewBox'),
    );
    expect(new Set(views).size).toBe(3);
  });

  test('the brand’s name is half as large and centred while inactive', () => {
    const box = (active: boolean) => {
      const svg = draw('MusicSyncBack', { active, iconColor: '#000' });
      const [canvas, word] = [svg, svg.querySelector('path')!].map((shape) => shape.getBoundingClientRect());
      return [word!.left - canvas!.left, word!.width, word!.height].map(Math.round);
    };
    expect(box(true)).toEqual([0, 280, 64]);
    expect(box(false)).toEqual([70, 140, 32]);
  });
});
