/*
 * Describes groups of similar products once, so that `localConfigs` can combine a line with the
 * ids and version of each product. Small helpers create widgets, and the functions ending in
 * `With` create lines that differ in a few traits or widgets. `since` gives a trait the oldest
 * firmware that has it, which `supportsFeature` later compares with the device's. Each trait that
 * a widget names also has to be in `deviceTraits` of its line. Some widget objects are shared
 * between lines, so a change to one shows up in several products.
 */
import {
  DETAIL_SCREEN_WIDGET_CATEGORY,
  type DeviceTrait,
  HOME_SCREEN_WIDGET_CATEGORY,
  type WidgetConfig,
} from '../productConfig';
import { inSegment, since, traits } from './traits';

/** The part of a configuration that all products of a line share. */
export interface ProductLine {
  /**
   * Optional because `kitLamp` has no picture.
   */
  assets: { previewImageUrl?: string };
  segments: readonly ('rgb' | 'temp')[];
  /**
   * `findTrait` takes the first entry with a matching id, so a second entry for the same trait
   * would have no effect there.
   */
  deviceTraits: DeviceTrait[];
  widgets: WidgetConfig[];
  manufacturerId: string;
}

const manufacturers = {
  maker: '983395f9-2877-497e-950b-c8a952066001',
  vacuum: '29384439-01e8-4354-b74b-12a74d2b791c',
  partner: '7a3bafa3-0454-4b05-afd9-135c0c0fc458',
};

const pictures = {
  vacuum: 'https://files.pelmora.example/files/devices/pmr-cleaning-zr2.png',
  bulb: 'https://files.pelmora.example/files/devices/pmr-bulb-v1.png',
  shield: 'https://files.pelmora.example/files/devices/vtb-ledshield.png',
  bulbIcon: 'https://icons.pelmora.example/icons/pmr-bulb-v1.png',
  colorBulb: 'https://assets.tovra.example/assets/bulb_e27_color.png',
};

const traitIds = (names: string[]) => names.map((name) => `@core/traits/${name}`);

const homeWidget = (widget: string, names: string[], icon?: string): WidgetConfig => ({
  widget,
  traits: traitIds(names),
  category: HOME_SCREEN_WIDGET_CATEGORY,
  properties: icon ? { icon } : {},
});

const detailWidget = (widget: string, names: string[], icon?: string): WidgetConfig => ({
  widget,
  traits: traitIds(names),
  version: 1,
  category: DETAIL_SCREEN_WIDGET_CATEGORY,
  properties: icon ? { icon } : {},
});

/**
 * Shared by the lamp and strip lines, so each of them has to list `status` and `brightness`.
 */
const lampTile = homeWidget('@pmr/widget/lamp-default', ['status', 'brightness']);
const dualColorTraits = ['color', 'color-temperature', 'brightness'];
const dualColorWidget = detailWidget('@pmr/widget/lamp-dual-color', dualColorTraits);

/** The first lamp firmware with fades, music sync, a power-on behaviour and effects that start with one command. */
const lampUpdate = 'V1.1.1.104';
const anyFirmware = 'V0.0.0.0';

const vacuum: ProductLine = {
  assets: { previewImageUrl: pictures.vacuum },
  segments: [],
  deviceTraits: [
    traits.status,
    traits.power,
    traits.cleaning,
    traits.beeping,
    traits.carpetbooster,
    traits.calibrationtime,
    traits.workingMode,
    traits.suction,
    traits.water,
    traits.direction,
    traits.connectivity,
    traits.automations,
    since('V1.1.1.676', traits.routineActionRun),
  ],
  widgets: [
    homeWidget('@pmr/widget/vacuumcleaner-default', ['status', 'power']),
    detailWidget('@pmr/widget/vacuumcleaner-zr2', [
      'beeping',
      'carpetbooster',
      'calibrationtime',
      'cleaning',
      'direction',
      'status',
      'suction',
      'water',
      'working-mode',
      'power',
    ]),
  ],
  manufacturerId: manufacturers.vacuum,
};

/**
 * The parameter only sets the traits of the detail widget, and the two callers pass the same names
 * in opposite order. `external` isn't listed, so no firmware brings music sync to these lamps.
 */
const whiteLampWith = (detailTraits: string[]): ProductLine => ({
  assets: { previewImageUrl: pictures.bulb },
  segments: [],
  deviceTraits: [
    since(lampUpdate, traits.powerOn),
    traits.status,
    traits.brightness,
    traits.colorTemperature,
    traits.colorMode('cct', 'cmd'),
    since(lampUpdate, traits.fade),
    traits.effects,
    traits.automations,
    since(lampUpdate, traits.routineActionRun),
  ],
  widgets: [lampTile, detailWidget('@pmr/widget/lamp-color-temp', detailTraits)],
  manufacturerId: manufacturers.maker,
});

const colorLampWith = (
  color: DeviceTrait,
  colorMode: DeviceTrait,
  connectivity: DeviceTrait[],
): ProductLine => ({
  assets: { previewImageUrl: pictures.bulb },
  segments: ['temp', 'rgb'],
  deviceTraits: [
    since(lampUpdate, traits.powerOn),
    traits.status,
    inSegment('rgb', traits.brightness),
    color,
    traits.colorTemperature,
    colorMode,
    since(lampUpdate, traits.fade),
    traits.effects,
    traits.automations,
    since(lampUpdate, traits.external),
    ...connectivity,
    since(lampUpdate, traits.routineActionRun),
  ],
  widgets: [lampTile, dualColorWidget],
  manufacturerId: manufacturers.maker,
});

/**
 * `widget` and `pixelTraits` belong together: `pixelStripWidget` names traits that are only in the
 * list if the caller passes them.
 */
const stripWith = (
  colorTemperature: DeviceTrait,
  widget: WidgetConfig,
  pixelTraits: DeviceTrait[],
): ProductLine => ({
  assets: { previewImageUrl: pictures.bulb },
  segments: ['temp', 'rgb'],
  deviceTraits: [
    traits.powerOn,
    traits.status,
    inSegment('rgb', traits.brightness),
    inSegment('left', traits.color),
    colorTemperature,
    traits.colorMode('rgb', 'cct'),
    traits.fade,
    traits.connectivity,
    since(anyFirmware, traits.external),
    traits.effects,
    traits.automations,
    since(anyFirmware, traits.routineActionRun),
    traits.lengthDetection,
    ...pixelTraits,
  ],
  widgets: [lampTile, widget],
  manufacturerId: manufacturers.maker,
});

const pixelStripWidget = detailWidget('@pmr/widget/pixelstrip-dual-color', [
  'segment',
  'segment-col1',
  'segment-col2',
  'segment-data',
  'device-length',
  'pixel-data',
]);

/**
 * Neither `external` nor `routineActionRun` is listed, so no firmware brings them. `getMessageKey`
 * still returns "external" for the shield, as that key is fixed, so having a key doesn't prove the
 * capability.
 */
const shield: ProductLine = {
  assets: { previewImageUrl: pictures.shield },
  segments: ['rgb'],
  deviceTraits: [
    traits.status,
    inSegment('rgb', traits.brightness),
    inSegment('left', traits.color),
    traits.colorMode('rgb'),
    since('V1.1.1.1305', traits.fade),
    traits.connectivity,
  ],
  widgets: [
    homeWidget('@vtb/widget/ledshield-default', ['status', 'brightness']),
    detailWidget('@vtb/widget/ledshield-dual-color', ['color', 'brightness']),
  ],
  manufacturerId: manufacturers.partner,
};

/**
 * Lists none of the four `features`. The bare variants need the same trait ids as the usual ones,
 * because the two widgets name `brightness` and `color-temperature`.
 */
const kitLamp: ProductLine = {
  assets: {},
  segments: [],
  deviceTraits: [
    traits.status,
    traits.bareBrightness,
    traits.color,
    traits.bareColorTemperature,
    traits.colorMode('rgb', 'cct', 'cmd'),
  ],
  widgets: [lampTile, detailWidget('@pmr/widget/lamp-dual-color', dualColorTraits, pictures.bulbIcon)],
  manufacturerId: manufacturers.maker,
};

/** Creates the product line for air purifiers or pet fountains, whose configurations list the same traits. */
const purifierWith = (homeWidgetId: string, detailWidgetId: string): ProductLine => ({
  assets: { previewImageUrl: pictures.colorBulb },
  segments: ['rgb'],
  deviceTraits: [
    traits.status,
    inSegment('rgb', traits.brightness),
    inSegment('left', traits.color),
    traits.colorMode('rgb'),
    traits.connectivity,
    traits.bootMode,
    traits.childLock,
    traits.keyTone,
    traits.pLevel,
    traits.runMode,
    traits.petTimer,
    traits.roomArea,
    traits.filterType,
    traits.filterTotalTime,
    traits.filterRemainingTime,
    traits.les,
    traits.anionSwitch,
    traits.panelSwitch,
    inSegment('rgb', traits.panelBrightness),
    traits.airQualitySwitch,
    traits.fade,
    traits.external,
    traits.effects,
    traits.automations,
    traits.routineActionRun,
    traits.sleepBrightness,
  ],
  widgets: [
    homeWidget(
      homeWidgetId,
      ['status', 'color', 'brightness', 'p-level', 'run-mode', 'pet-tm', 'les'],
      pictures.colorBulb,
    ),
    detailWidget(
      detailWidgetId,
      [
        'status',
        'color',
        'brightness',
        'p-level',
        'run-mode',
        'boot-mode',
        'child-lock',
        'key-tone',
        'room-area',
        'filter-type',
        'les',
        'anion-switch',
        'pl-switch',
        'pl-brightness',
        'aqil-switch',
        'slp-bright',
      ],
      pictures.colorBulb,
    ),
  ],
  manufacturerId: manufacturers.maker,
});

/**
 * The rows in `localConfigs` refer to these entries. `purifier` and `fountain` differ only in
 * their widget ids. The E14 colour lamp passes an empty list because it has no connectivity trait.
 */
export const productLines = {
  vacuum,
  whiteLamp: whiteLampWith(['color-temperature', 'brightness']),
  whiteGlobe: whiteLampWith(['brightness', 'color-temperature']),
  colorLampE27: colorLampWith(inSegment('left', traits.color), traits.colorMode('rgb', 'cct'), [
    traits.connectivity,
  ]),
  colorLampGU10: colorLampWith(traits.color, traits.colorMode('rgb', 'cct'), [traits.connectivity]),
  colorLampE14: colorLampWith(traits.color, traits.colorMode('rgb', 'cct', 'cmd'), []),
  strip: stripWith(traits.colorTemperature, dualColorWidget, []),
  pixelStrip: stripWith(traits.colorTemperatureRange, pixelStripWidget, [
    traits.segment,
    traits.segmentCol1,
    traits.segmentCol2,
    traits.segmentData,
    traits.deviceLength,
    traits.pixelData,
  ]),
  shield,
  kitLamp,
  purifier: purifierWith('@pmr/widget/airpurifier-default', '@pmr/widget/airpurifier-pq3'),
  fountain: purifierWith('@pmr/widget/drinu-default', '@pmr/widget/drinu-q7'),
};
