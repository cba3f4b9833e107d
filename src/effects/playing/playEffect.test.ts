import { afterEach, beforeEach, expect, it } from 'vitest';
import { type EffectHome, openEffectHome } from './testing/openEffectHome';

// An effect is a script for lamps, such as "red, wait a second, blue, wait a second".

const RED = '5ch 65535 0 0 0 0 65535 500;';
const BLUE = '5ch 0 0 65535 0 0 65535 500;';
const WAIT = 'p 1000;';
const REPEAT = 'l 0;';

let home: EffectHome;

beforeEach(() => {
  home = openEffectHome();
});
afterEach(() => home.close());

it('a lamp gets an effect in one message, and repeats it', async () => {
  const lamp = home.addLamp('lamp');
  expect(await home.play('lamp', { id: 150, commands: RED + WAIT + BLUE + WAIT })).toBe('accepted');
  expect(lamp.received).toEqual([
    {
      type: 'routine',
      action: 'routine_run',
      id: '0',
      scene: '150',
      commands: RED + WAIT + BLUE + WAIT + REPEAT,
    },
  ]);
});

it('a lamp doesn’t repeat an effect that is only one command', async () => {
  const lamp = home.addLamp('lamp');
  expect(await home.play('lamp', { id: 150, commands: RED })).toBe('accepted');
  expect(lamp.received).toEqual([
    { type: 'routine', action: 'routine_run', id: '0', scene: '150', commands: RED },
  ]);
});

it('an air purifier doesn’t repeat its programme, because that ends after some minutes', async () => {
  const GUST_MODE = 'rm 3 10;';
  const purifier = home.addPurifier('purifier');
  expect(await home.play('purifier', { id: 210, duration: 10, commands: GUST_MODE + WAIT })).toBe('accepted');
  expect(purifier.received).toEqual([
    { type: 'routine', action: 'routine_run', id: '0', scene: '210', commands: GUST_MODE + WAIT },
  ]);
});

it('a lamp with old firmware gets two messages: one to store the effect, and one to start it', async () => {
  const oldLamp = home.addOldLamp('old lamp');
  expect(await home.play('old lamp', { id: 150, commands: RED })).toBe('accepted');
  expect(oldLamp.received).toEqual([
    { type: 'routine', action: 'put', id: '0', scene: '150', commands: RED },
    { type: 'routine', action: 'start', id: '0' },
  ]);
});

it('a lamp with old firmware gets only the first message if it doesn’t answer', async () => {
  const oldLamp = home.addOldLamp('old lamp');
  oldLamp.ignore();
  expect(await home.play('old lamp')).toBe('failed');
  expect(oldLamp.received).toMatchObject([{ action: 'put' }]);
});
