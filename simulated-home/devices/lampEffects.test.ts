/*
 * Checks which events end an effect and which leave it playing. Before each test, a fresh home
 * starts and the sofa lamp gets a routine that repeats its commands. The tests then look at the
 * mode and the active scene, which show whether the effect still runs.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { sendCommand } from '../testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';

let home: SimulatedHome;
beforeEach(async () => {
  home = await startSimulatedHome();
});
afterEach(() => home.close());

describe('a lamp that plays an effect', () => {
  const PARTY = '117';
  const playing = { mode: 'cmd', active_scene: PARTY };

  beforeEach(async () => {
    const commands = 'p 1000;gbr 64 0;l 0;'; // waits a second and dims the lamp to a quarter, again and again
    const play = { type: 'routine', action: 'routine_run', id: '0', scene: PARTY, commands };
    await sendCommand(home.device('Sofa lamp'), play);
    expect(home.device('Sofa lamp').state).toMatchObject({ status: 'on', ...playing });
  });

  it('continues after a restart', async () => {
    // The variable must point to the restarted home, because afterEach closes whatever it holds.
    home = await home.restart();
    // Passes the pause of "p 1000", so that "gbr 64 0" is reached: 64 of 255 is 25 %.
    home.clock.advance(1000);

    expect(home.device('Sofa lamp').state).toMatchObject({ ...playing, brightness: { percentage: 25 } });
  });

  it('continues when its brightness is set', async () => {
    await sendCommand(home.device('Sofa lamp'), { type: 'request', brightness: { percentage: 30 } });

    expect(home.device('Sofa lamp').state).toMatchObject({ brightness: { percentage: 30 }, ...playing });
  });

  it('stops when its colour is set, even to the same one', async () => {
    const lamp = home.device('Sofa lamp');
    // Sending the current values back proves that the presence of a colour stops the effect, not a
    // difference.
    const { brightness, color } = lamp.state;

    const { body } = await sendCommand(lamp, { type: 'request', brightness, color });

    expect(body).toMatchObject({ color, mode: 'rgb', active_scene: '0' });
  });
});
