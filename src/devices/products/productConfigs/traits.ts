import type { DeviceTrait } from '../productConfig';

/** The part of JSON Schema that configurations use to describe the values of a trait. */
interface ValueSchema {
  type?: 'string' | 'number' | 'integer' | 'object' | 'array';
  enum?: readonly (string | number)[];
  minimum?: number;
  maximum?: number;
  properties?: Record<string, ValueSchema>;
  items?: ValueSchema;
  definitions?: Record<string, ValueSchema>;
  $ref?: string;
}

const text = (...allowed: string[]): ValueSchema => ({ type: 'string', enum: allowed });
const number = (...allowed: number[]): ValueSchema => ({ type: 'number', enum: allowed });
const integer = (minimum: number, maximum: number): ValueSchema => ({ type: 'integer', minimum, maximum });
const record = (properties: Record<string, ValueSchema>): ValueSchema => ({ type: 'object', properties });
const listOf = (type: 'number' | 'string' | 'object'): ValueSchema => ({ type: 'array', items: { type } });
const range = (minimum: number, maximum: number): ValueSchema => ({ type: 'number', minimum, maximum });

/** Describes a record whose fields all have the same schema, which is defined under `name`. */
const recordOf = (name: string, schema: ValueSchema, fields: string[]): ValueSchema => ({
  type: 'object',
  definitions: { [name]: schema },
  properties: Object.fromEntries(fields.map((field) => [field, { $ref: `#/definitions/${name}` }])),
});

const onOff = text('on', 'off');
const enabled = text('enable', 'disable');
const anyInteger: ValueSchema = { type: 'integer' };
const whiteRange: ValueSchema = { type: 'integer', enum: [2000, 6500] };
const colorChannel = range(0, 255);

const trait = (name: string, value_schema: ValueSchema, msg_key = name.replaceAll('-', '_')) =>
  ({ trait: `@core/traits/${name}`, msg_key, value_schema }) satisfies DeviceTrait;

export const traits = {
  status: trait('status', onOff),
  connectivity: trait('connectivity', record({ value: text('OK', 'UNREACHABLE') })),
  automations: trait('automations', enabled),
  routineActionRun: trait('routine-action-run', enabled, 'run'),

  power: trait('power', onOff),
  cleaning: trait('cleaning', onOff),
  beeping: trait('beeping', onOff),
  carpetbooster: trait('carpetbooster', record({ carpetbooster: integer(0, 255) })),
  calibrationtime: trait('calibrationtime', record({ calibrationtime: integer(0, 1_999_999_999) })),
  workingMode: trait(
    'working-mode',
    text('STANDBY', 'SMART', 'MOP', 'RANDOM', 'WALL_FOLLOW', 'PARTIAL_BOW', 'SPIRAL', 'CHARGE_GO', 'SROOM'),
    'workingmode',
  ),
  suction: trait('suction', text('LOW', 'MID', 'HIGH')),
  water: trait('water', text('LOW', 'MID', 'HIGH')),
  direction: trait('direction', text('FORWARDS', 'BACKWARDS', 'TURN_LEFT', 'TURN_RIGHT', 'STOP')),

  powerOn: trait('power-on', number(0, 1, 2)),
  brightness: trait('brightness', record({ brightness: integer(0, 100) })),
  bareBrightness: trait('brightness', integer(0, 100)),
  color: trait('color', recordOf('color_value', colorChannel, ['red', 'blue', 'green'])),
  colorTemperature: trait('color-temperature', record({ colorTemperature: whiteRange }), 'temperature'),
  colorTemperatureRange: trait(
    'color-temperature',
    record({ colorTemperature: integer(2700, 6500) }),
    'temperature',
  ),
  bareColorTemperature: trait('color-temperature', whiteRange, 'temperature'),
  colorMode: (...modes: ('rgb' | 'cct' | 'cmd')[]) => trait('color-mode', text(...modes), 'mode'),
  fade: trait('fade', recordOf('fade_value', range(0, 3600), ['in', 'out'])),
  effects: trait('effects', enabled),
  external: trait(
    'external',
    record({ mode: text('EXT_OFF', 'EXT_UDP', 'EXT_131'), port: integer(0, 65_501) }),
  ),

  lengthDetection: trait('length-detection', number(1)),
  segment: trait('segment', listOf('number')),
  segmentCol1: trait('segment-col1', listOf('string')),
  segmentCol2: trait('segment-col2', listOf('string')),
  segmentData: trait('segment-data', listOf('object')),
  deviceLength: trait('device-length', record({ new_length: range(1, 1024) })),
  pixelData: trait(
    'pixel-data',
    record({
      cw: colorChannel,
      ww: colorChannel,
      red: colorChannel,
      blue: colorChannel,
      green: colorChannel,
      index: range(0, 99_999),
    }),
  ),

  bootMode: trait('boot-mode', number(0, 1)),
  childLock: trait('child-lock', number(0, 1)),
  keyTone: trait('key-tone', number(0, 1)),
  pLevel: trait('p-level', number(1, 2, 3)),
  runMode: trait('run-mode', number(0, 1, 2, 3)),
  petTimer: trait('pet-tm', record({ pet_tm: anyInteger })),
  roomArea: trait('room-area', record({ room_area: anyInteger })),
  filterType: trait('filter-type', number(0, 1, 2)),
  filterTotalTime: trait('ftotal-tm', record({ ftotal_tm: anyInteger })),
  filterRemainingTime: trait('fremain-tm', record({ fremain_tm: anyInteger })),
  les: trait('les', onOff),
  anionSwitch: trait('anion-switch', number(0, 1)),
  panelSwitch: trait('pl-switch', number(0, 1)),
  panelBrightness: trait('pl-brightness', record({ brightness: integer(0, 100) })),
  airQualitySwitch: trait('aqil-switch', number(0, 1)),
  sleepBrightness: trait('slp-bright', integer(0, 100)),
};

export const since = (min_firmware: string, trait: DeviceTrait): DeviceTrait => ({ ...trait, min_firmware });

export const inSegment = (segment: 'rgb' | 'left', trait: DeviceTrait): DeviceTrait => ({
  ...trait,
  segment,
});
