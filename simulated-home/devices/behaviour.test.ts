import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { startTestHome, type TestHome } from '../testing/startTestHome.ts';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

let home: TestHome;
beforeEach(async () => {
  home = await startTestHome();
});
afterEach(() => home.close());

it("a lamp runs a stored routine at its time on the home's clock", async () => {
  const lamp = home.device('Dining lamp');
  const everyMorning = 'C 30 6 * * *;s 1;gbr 127 500;p 500;'; // at 6:30, switches on with half the brightness
  await sendCommand(lamp, {
    type: 'routine',
    action: 'put',
    id: '201',
    scene: '0',
    commands: everyMorning,
  });

  home.clock.advance(DAY);

  expect(lamp.state).toMatchObject({ status: 'on', brightness: { percentage: 50 } });
});

describe('a lamp that plays an effect', () => {
  const PARTY = '117';
  const playing = { mode: 'cmd', active_scene: PARTY };

  beforeEach(async () => {
    const endlessRed = '5ch 55704 0 0 0 0 65535 132;p 550;l 0;'; // shows red for 550 ms, again and again
    await sendCommand(home.device('Sofa lamp'), {
      type: 'routine',
      action: 'routine_run',
      id: '0',
      scene: PARTY,
      commands: endlessRed,
    });
    expect(home.device('Sofa lamp').state).toMatchObject({ status: 'on', ...playing });
  });

  it('continues after a restart', async () => {
    home = await home.restart();

    expect(home.device('Sofa lamp').state).toMatchObject(playing);
  });

  it('continues when its brightness is set', async () => {
    await sendCommand(home.device('Sofa lamp'), { type: 'request', brightness: { percentage: 30 } });

    expect(home.device('Sofa lamp').state).toMatchObject({ brightness: { percentage: 30 }, ...playing });
  });

  it('stops when its colour is set, even to the same one', async () => {
    const lamp = home.device('Sofa lamp');
    const { brightness, color } = lamp.state;

    const { body } = await sendCommand(lamp, { type: 'request', brightness, color });

    expect(body).toMatchObject({ color, mode: 'rgb', active_scene: '0' });
  });
});

describe('a robot vacuum', () => {
  /** Values of `workingmode`: how it cleans, or that it should return to its dock. */
  const SMART = 3;
  const GO_CHARGE = 9;
  /** Values of `workingstatus`: what it is doing. */
  const CLEANING = 4;
  const CHARGING = 11;
  const ERROR = 14;

  const request = async (fields: object) =>
    (await sendCommand(home.device('Robot vacuum'), { type: 'request', ...fields })).body;

  it('only obeys requests with an action', async () => {
    expect(await request({ cleaning: 'on' })).toMatchObject({ type: 'error' });
    expect(await request({ action: 'set', cleaning: 'on' })).toMatchObject({
      workingmode: SMART,
      workingstatus: CLEANING,
    });
  });

  it('returns to its dock when its battery is low', async () => {
    const vacuum = home.device('Robot vacuum');
    await request({ action: 'set', cleaning: 'on' });

    home.clock.advance(60 * MINUTE);
    expect(vacuum.state.cleaning).toBe('on');
    expect(vacuum.state.battery).toBeLessThan(40);

    home.clock.advance(60 * MINUTE);
    expect(vacuum.state).toMatchObject({
      cleaning: 'off',
      workingmode: GO_CHARGE,
      workingstatus: CHARGING,
    });
  });

  it('resets the condition of a part that was replaced', async () => {
    home.device('Robot vacuum').change({ filter: 20 });

    expect(await request({ action: 'reset', filter: true })).toMatchObject({ filter: 100 });
  });

  it('reports its errors', async () => {
    home.device('Robot vacuum').change({ errors: ['FAULT_BRUSH'] });

    expect(await request({ action: 'get' })).toMatchObject({
      workingstatus: ERROR,
      errors: ['FAULT_BRUSH'],
    });
  });
});

describe('an air purifier in dusty air', () => {
  const COMING_HOME = '203';
  /** A scene that runs for 10 minutes in the mode for pets, then for 50 minutes at level 2. */
  const PHASES = 'rm 7 10;p 600000;rm 3 50;p 3000000;';

  /** Values of `run_mode`. In the first one, the fan has the level of `p_level`. */
  const AS_SET = 0;
  const FOR_PETS = 3;

  beforeEach(async () => {
    const purifier = home.device('Air purifier');
    purifier.change({ status: 'off', aqi_num: 90 }); // 90 µg of dust in a cubic metre
    expect(purifier.state.aqi).toBe(2); // the rating, from 0 for clean air to 3
    await sendCommand(purifier, {
      type: 'routine',
      action: 'routine_run',
      id: '0',
      scene: COMING_HOME,
      commands: PHASES,
    });
  });

  it('starts with the first phase of a scene', () => {
    expect(home.device('Air purifier').state).toMatchObject({
      status: 'on',
      mode: 'scenario',
      active_scene: COMING_HOME,
      run_mode: FOR_PETS,
    });
  });

  it('goes on with the second phase', () => {
    home.clock.advance(11 * MINUTE);

    expect(home.device('Air purifier').state).toMatchObject({ run_mode: AS_SET, p_level: 2 });
  });

  it('has ended the scene and cleaned the air after an hour', () => {
    home.clock.advance(61 * MINUTE);

    expect(home.device('Air purifier').state).toMatchObject({
      mode: 'general',
      active_scene: '',
      aqi: 0,
      aqi_num: 8,
    });
  });
});

it('a pet fountain keeps its other settings when one is stored', async () => {
  const facts = { productId: '@tovra.drinu', hardwareRevision: '3', firmwareVersion: 'V1.0.0.1' };
  const { address, record } = await home.addDevice({ name: 'Fountain', ...facts });
  const headers = { Authorization: record.accessToken };
  const settingsUrl = `http://${address}:3333/api/v1/device/settings`;

  await fetch(settingsUrl, { method: 'POST', headers, body: '{"light":1}' });
  await fetch(settingsUrl, { method: 'POST', headers, body: '{"pump":2}' });

  expect(await (await fetch(settingsUrl, { headers })).json()).toEqual({ light: 1, pump: 2 });
  const state = await fetch(`http://${address}:3333/api/v1/device/state`, { headers });
  expect(await state.json()).toMatchObject({ status: 'on' });
});
