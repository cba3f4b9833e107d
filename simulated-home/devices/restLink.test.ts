/*
 * Exercises one lamp over its HTTP link: an accepted change is answered with the resulting status,
 * a wrong token with 401 and a malformed value with an error body. The two refusals also check
 * that the lamp's state stayed as it was.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

// Phones at home send newer lamps HTTP requests.

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
});
afterEach(() => home.close());

it('a lamp also reports its new mode when a request changes its colour', async () => {
  const newState = { status: 'on', color: { red: 255, green: 0, blue: 0 } };

  const answer = await sendCommand(home.device('Sofa lamp'), { type: 'request', ...newState });

  // The request names no mode, so the device must derive it from the colour. toEqual also fails if
  // the answer has further fields.
  expect(answer.body).toEqual({ type: 'status', ...newState, mode: 'rgb' });
});

it('a lamp refuses a wrong access token', async () => {
  const lamp = home.device('Sofa lamp');

  const answer = await sendCommand(lamp, { type: 'request', status: 'on' }, { accessToken: 'guessed' });

  expect(answer.status).toBe(401);
  expect(lamp.state.status).toBe('off');
});

it('a lamp refuses invalid values', async () => {
  const lamp = home.device('Sofa lamp');
  const brightness = 40; // instead of { percentage: 40 }

  const answer = await sendCommand(lamp, { type: 'request', brightness });

  expect(answer.body).toMatchObject({ type: 'error', error: 'Invalid value for brightness' });
  expect(lamp.state.brightness).toEqual({ percentage: 50 });
});
