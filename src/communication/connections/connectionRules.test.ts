import { describe, expect, it } from 'vitest';
import { startWithLampOffline } from './testing/startWithLampOffline';

it('a lamp that has connected again stays connected when its old connection ends', async () => {
  const lamp = startWithLampOffline();
  const oldConnection = lamp.connectAtHome();
  lamp.connectAtHome();

  const isAppSearching = await oldConnection.end();

  expect(lamp.connection()).toBe('connected at home');
  expect(isAppSearching).toBe(false); // the app needs no other connection
});

// Before a lamp is connected at home, it has to prove its identity in a handshake.
describe('after a failed handshake,', () => {
  it('a lamp that had no connection before has none again', () => {
    const lamp = startWithLampOffline();
    const handshake = lamp.beginHandshake();
    expect(lamp.connection()).toBe('connecting');

    handshake.fail();
    expect(lamp.connection()).toBe('none');
  });

  it('a lamp has no connection even if it had begun a second handshake, which fails too', () => {
    const lamp = startWithLampOffline();
    const firstHandshake = lamp.beginHandshake();
    const secondHandshake = lamp.beginHandshake();

    firstHandshake.fail();
    secondHandshake.fail();

    expect(lamp.connection()).toBe('none');
  });

  it('a lamp that has connected in the meantime stays connected', () => {
    const lamp = startWithLampOffline();
    const handshake = lamp.beginHandshake();
    lamp.connectAtHome();

    handshake.fail();

    expect(lamp.connection()).toBe('connected at home');
  });

  it('a lamp that has answered through the cloud in the meantime is connected through the cloud', () => {
    const lamp = startWithLampOffline();
    lamp.loseConnectionToCloud();
    const handshake = lamp.beginHandshake();

    lamp.answerThroughCloud();
    expect(lamp.connection()).toBe('connecting'); // at home, until the handshake is over

    handshake.fail();
    expect(lamp.connection()).toBe('connected through the cloud');
  });
});
