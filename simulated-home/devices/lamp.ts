/*
 * Defines how lamps validate, complete, time, announce and describe their state. One base
 * behaviour holds the shared functions, and the variants spread it and replace the writable fields
 * or the scenes. The functions keep nothing themselves: they get the state, and return a partial
 * change, a duration or a text. Applying a change is left to the caller, which is why the default
 * states at the end are separate objects.
 */
import type { DeviceState } from '../cloud/deviceLinks.ts';
import {
  type Behaviour,
  isColor,
  isExternal,
  isNumber,
  isOneOf,
  isOnOff,
  isPercentage,
  isRecord,
} from './behaviour.ts';

const isScene = (value: unknown) => typeof value === 'string' || typeof value === 'number';
const isFadeTime = isNumber(0, 3_600_000);

const commonFields = {
  status: isOnOff,
  brightness: isPercentage,
  mode: isOneOf('cct', 'rgb', 'cmd'),
  active_scene: isScene,
  fade: isRecord({ in: isFadeTime, out: isFadeTime }, true),
  power_on: isOneOf(0, 1, 2),
  external: isExternal,
};

const white = { temperature: isNumber(2000, 6500) };
const color = { color: isColor };

function withConsequences(state: DeviceState, change: DeviceState): DeviceState {
  const full = { ...change };
  // A mode in the change itself wins. Without one, a colour decides before a temperature if the
  // change has both.
  if (!change.mode && change.color) full.mode = 'rgb';
  else if (!change.mode && change.temperature) full.mode = 'cct';
  // A change may leave out some fields of these objects. Those fields keep their values.
  for (const key of ['fade', 'external']) {
    // With a stored fade of { in: 500, out: 0 }, a change to { out: 200 } becomes { in: 500, out:
    // 200 }. Spreading a missing stored object adds nothing.
    if (change[key]) full[key] = { ...(state[key] as object), ...(change[key] as object) };
  }
  return full;
}

/**
 * Returns how long it takes to switch the lamp on or off, in milliseconds. `temp_fade` only applies to this change, and
 * overrides the lamp's own fade times.
 */
function getTransitionTime(state: DeviceState, { status, fade, temp_fade }: DeviceState): number {
  // Only a real switch takes time. A change without a status, or with the current one, is
  // immediate.
  if (status === undefined || status === state.status) return 0;
  // Later entries override earlier ones field by field. If the state has in: 500 and temp_fade has
  // in: 0, switching on takes 0 ms.
  const times = [state.fade, fade, temp_fade].filter((value) => commonFields.fade(value));
  const { in: on = 0, out = 0 } = Object.assign({}, ...times) as { in?: number; out?: number };
  return status === 'on' ? on : out;
}

/** Returns the state as lamps announce it over mDNS: power, mode, red, green, blue, colour temperature, brightness. */
function announce({ status, mode, color, temperature = 0, brightness }: DeviceState): string {
  const { red = 0, green = 0, blue = 0 } = (color ?? {}) as Record<string, number>;
  const { percentage } = brightness as { percentage: number };
  // A new white lamp has no colour, so the zeros fill its place and the text is
  // "0;cct;0;0;0;2700;50". Each value must keep its position, because readers have no field names
  // to go by.
  return [status === 'on' ? 1 : 0, mode, red, green, blue, temperature, percentage].join(';');
}

function describe(state: DeviceState): string {
  if (state.status !== 'on') return 'off';
  const words = ['on', `${(state.brightness as { percentage: number }).percentage} %`];
  if (state.mode === 'cmd') words.push(`scene ${state.active_scene}`);
  else if (state.mode === 'rgb') words.push(hex(state.color as Record<string, number>));
  else words.push(`${state.temperature} K`);
  return words.join(', ');
}

/**
 * The padding keeps two digits per part: 5 becomes "05".
 */
const hex = ({ red = 0, green = 0, blue = 0 }: Record<string, number>) =>
  `#${[red, green, blue].map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`;

const lamp: Behaviour = {
  writableFields: { ...commonFields, ...white },
  usesUtc: (hardwareRevision) => hardwareRevision < 2,
  interruptingFields: ['color', 'temperature', 'mode', 'active_scene', 'status'],
  withConsequences,
  getTransitionTime,
  run({ word, numbers: [first = 0] }) {
    if (word === 's') return { status: first === 1 ? 'on' : 'off' };
    // Scales 0 to 255 to a percentage: 64 gives 6400 / 255, which rounds to 25. Further numbers of
    // the command are ignored.
    if (word === 'gbr') return { brightness: { percentage: Math.round((first * 100) / 255) } };
    return {};
  },
  // Null ends the scene without touching the power, whereas starting a scene also switches the
  // lamp on.
  scene: (scene) =>
    scene === null ? { active_scene: '0', mode: 'cct' } : { status: 'on', active_scene: scene, mode: 'cmd' },
  announce,
  describe,
};

export const whiteLamp: Behaviour = lamp;

export const colorLamp: Behaviour = { ...lamp, writableFields: { ...commonFields, ...white, ...color } };

export const ledStrip: Behaviour = {
  ...colorLamp,
  writableFields: { ...colorLamp.writableFields, length_detection: isOneOf(1) },
};

/** The LED shield has no white light. */
export const ledShield: Behaviour = {
  ...lamp,
  writableFields: { ...commonFields, ...color, mode: isOneOf('rgb', 'cmd') },
  // Ending a scene must lead to "rgb" here, since "cct" isn't among this device's modes.
  scene: (scene) => (scene === null ? { active_scene: '0', mode: 'rgb' } : lamp.scene(scene)),
};

export const lampState: DeviceState = {
  status: 'off',
  brightness: { percentage: 50 },
  mode: 'cct',
  temperature: 2700,
  active_scene: '0',
  fade: { in: 0, out: 0 },
  power_on: 2,
};

/**
 * The spread copies only the top level, so brightness and fade are the same objects as in
 * lampState. Changing them in place would affect both defaults.
 */
export const colorLampState: DeviceState = {
  ...lampState,
  color: { red: 255, green: 255, blue: 255 },
  external: { mode: 'EXT_OFF', port: 65501 },
};

export const ledShieldState: DeviceState = {
  status: 'off',
  brightness: { percentage: 50 },
  mode: 'rgb',
  color: { red: 255, green: 90, blue: 20 },
  active_scene: '0',
  fade: { in: 0, out: 0 },
};
