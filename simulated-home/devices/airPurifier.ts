import type { DeviceState } from '../cloud/deviceLinks.ts';
import {
  type Behaviour,
  isColor,
  isExternal,
  isNumber,
  isOneOf,
  isOnOff,
  isPercentage,
} from './behaviour.ts';

const isSwitch = isOneOf(0, 1);

/** The fan settings for the numbers of the "rm" command. 0 switches the fan off, 1 on with its last settings. */
const RUNNING_MODES: DeviceState[] = [
  { status: 'off' },
  { status: 'on' },
  { status: 'on', run_mode: 0, p_level: 1 },
  { status: 'on', run_mode: 0, p_level: 2 },
  { status: 'on', run_mode: 0, p_level: 3 },
  { status: 'on', run_mode: 1 },
  { status: 'on', run_mode: 2 },
  { status: 'on', run_mode: 3 },
];

const MODE_NAMES = ['fan level', 'automatic', 'sleep', 'pet'];

const CLEAN_AIR = 8;
const ROOM_AIR = 42;

/** Returns the air quality level, from 0 (good) to 3, for a dust concentration in µg/m³. */
const airLevel = (concentration: number) => [35, 75, 115].filter((limit) => concentration > limit).length;

export const airPurifier: Behaviour = {
  writableFields: {
    status: isOnOff,
    run_mode: isOneOf(0, 1, 2, 3),
    p_level: isOneOf(1, 2, 3),
    pet_tm: isNumber(0, 1440),
    mode: isOneOf('general', 'scenario', 'rgb', 'cmd'),
    active_scene: (value) => typeof value === 'string' || typeof value === 'number',
    les: isOnOff,
    brightness: isPercentage,
    color: isColor,
    external: isExternal,
    boot_mode: isSwitch,
    child_lock: isSwitch,
    key_tone: isSwitch,
    anion_switch: isSwitch,
    pl_switch: isSwitch,
    pl_brightness: isNumber(0, 100),
    aqil_switch: isSwitch,
    slp_bright: isNumber(0, 100),
    room_area: isNumber(0, 1000),
    filter_type: isNumber(0, 100),
  },
  interruptingFields: ['status', 'run_mode', 'p_level'],
  withConsequences(_state, change) {
    if (change.aqi_num === undefined) return change;
    return { ...change, aqi: airLevel(Number(change.aqi_num)) };
  },
  run: ({ word, numbers: [mode = 0] }) => (word === 'rm' ? (RUNNING_MODES[mode] ?? {}) : {}),
  scene: (scene) =>
    scene === null ? { active_scene: '', mode: 'general' } : { active_scene: scene, mode: 'scenario' },
  minute(state) {
    const now = Number(state.aqi_num);
    if (state.status !== 'on') return now < ROOM_AIR ? { aqi_num: now + 1 } : {};
    const speed = state.run_mode === 0 ? 2 * Number(state.p_level) : 3;
    return {
      aqi_num: Math.max(Math.min(now, CLEAN_AIR), now - speed),
      fremain_tm: Math.max(Number(state.fremain_tm) - 1, 0),
    };
  },
  describe(state) {
    if (state.status !== 'on') return 'off';
    if (state.mode === 'scenario') return `on, scenario ${state.active_scene}`;
    const mode = MODE_NAMES[Number(state.run_mode)];
    return state.run_mode === 0 ? `on, ${mode} ${state.p_level}` : `on, ${mode}`;
  },
};

const FILTER_MINUTES = 180 * 24 * 60;

export const airPurifierState: DeviceState = {
  status: 'on',
  mode: 'general',
  run_mode: 1,
  p_level: 2,
  pet_tm: 20,
  active_scene: '',
  les: 'on',
  brightness: { percentage: 60 },
  color: { red: 80, green: 160, blue: 255 },
  boot_mode: 0,
  child_lock: 0,
  key_tone: 1,
  anion_switch: 1,
  pl_switch: 1,
  pl_brightness: 70,
  aqil_switch: 1,
  slp_bright: 10,
  room_area: 24,
  filter_type: 1,
  ftotal_tm: FILTER_MINUTES,
  fremain_tm: Math.round(FILTER_MINUTES * 0.8),
  fremoval_status: 0,
  air_volume: 180,
  aqi: 0,
  aqi_num: 24,
};
