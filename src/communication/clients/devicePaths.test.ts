/*
 * Checks reading and writing of a device's own paths over REST. Each test gives the connection a
 * prepared answer, then compares what the call resolves to with the states shown along the way.
 */
import { describe, expect, it } from 'vitest';
import { createWhiteLamp } from '#/devices/testing/records';
import { connectOverRest, noAnswer } from './testing/connectOverRequests';

// Some devices, such as pet fountains, have paths of their own for parts of their state.
describe('a path of the device’s own', () => {
  const fountain = createWhiteLamp('fountain', { productId: '@tovra.drinu-dev', accessToken: 'the-token' });
  // `as const` keeps the method as the literal 'POST' instead of widening it to a string.
  const httpRequestConfig = { path: 'device/settings', method: 'POST' } as const;

  it('can be written, which shows the new values, then the device’s answer', async () => {
    const { client, shownStates } = connectOverRest(fountain, {
      sendCommandToDedicatedEndpoint: { pump: 2 },
    });

    expect(await client.send({ pump: 1 }, { httpRequestConfig })).toEqual({ pump: 2 });

    // The order matters: pump 1 is the value sent, and pump 2 is the device's answer, which must
    // be shown last.
    expect(shownStates()).toEqual([{ pump: 1 }, { pump: 2 }]);
  });

  it('can be written without showing anything', async () => {
    const { client, shownStates } = connectOverRest(fountain, {
      sendCommandToDedicatedEndpoint: { pump: 2 },
    });

    // The flag suppresses both states, the sent one and the answered one, but the caller still
    // gets the answer.
    const answer = await client.send({ pump: 1 }, { httpRequestConfig, ignoreStateSetterFlag: true });

    expect(answer).toEqual({ pump: 2 });
    expect(shownStates()).toEqual([]);
  });

  it('can be read, which shows the answer', async () => {
    const { client, shownStates } = connectOverRest(fountain, {
      readDataFromDedicatedEndpoint: { light: 1 },
    });

    expect(await client.readDataFromSpecificEndpoint(httpRequestConfig)).toEqual({ light: 1 });

    expect(shownStates()).toEqual([{ light: 1 }]);
  });

  it('can’t be read if the device doesn’t answer', async () => {
    const { client } = connectOverRest(fountain, { readDataFromDedicatedEndpoint: noAnswer });

    // `toBe` compares identity, so the caller must get the very same error, not a wrapped one.
    await expect(client.readDataFromSpecificEndpoint(httpRequestConfig)).rejects.toBe(noAnswer);
  });
});
