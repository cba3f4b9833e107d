import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appService } from '#/core/requests/appService';
import { createDeferred } from '#/core/testing/createDeferred';
import { cloudHealthCheck, useCloudHealthCheckStore } from './cloudHealthCheck';

// When a request fails, the cloud may be down. The app then probes it every two seconds until it answers.
// `errorPolicy.test.ts` checks which failures start this, and which postpone the next probe.

const INTERVAL = 2_000;
const probe = vi.spyOn(appService, 'checkInternetConnection');
const isConnected = () => useCloudHealthCheckStore.getState().isConnected;

beforeEach(() => {
  vi.useFakeTimers();
  probe.mockReset();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});
afterEach(() => {
  cloudHealthCheck.stop();
  vi.useRealTimers();
});

it('an outage is reported after the first failed probe', async () => {
  probe.mockResolvedValue(false);
  cloudHealthCheck.start();

  await vi.advanceTimersByTimeAsync(INTERVAL - 1);
  expect(isConnected()).toBe(true);

  await vi.advanceTimersByTimeAsync(1);
  expect(isConnected()).toBe(false);
});

describe('the end of an outage', () => {
  beforeEach(async () => {
    probe.mockResolvedValue(false);
    cloudHealthCheck.start();
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(isConnected()).toBe(false);
    probe.mockReset();
    probe.mockResolvedValue(true);
  });

  it('is reported after the first successful probe', async () => {
    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect(isConnected()).toBe(false);

    await vi.advanceTimersByTimeAsync(1);
    expect(isConnected()).toBe(true);
  });

  it('ends the probes', async () => {
    await vi.advanceTimersByTimeAsync(10 * INTERVAL);

    expect(probe).toHaveBeenCalledOnce();
  });
});

describe('if the second probe begins before the first one has been answered', () => {
  let answerFirstProbe: (isUp: boolean) => Promise<void>;
  let answerSecondProbe: (isUp: boolean) => Promise<void>;

  beforeEach(async () => {
    answerFirstProbe = holdNextAnswer();
    answerSecondProbe = holdNextAnswer();
    cloudHealthCheck.start();
    await vi.advanceTimersByTimeAsync(2 * INTERVAL);
    expect(probe).toHaveBeenCalledTimes(2);
  });

  it('the first answer is ignored if it arrives last', async () => {
    await answerSecondProbe(false);
    await answerFirstProbe(true);

    expect(isConnected()).toBe(false);
  });

  it('the second answer can report a new outage, which ends with a later probe', async () => {
    await answerFirstProbe(true);
    expect(isConnected()).toBe(true);

    await answerSecondProbe(false);
    expect(isConnected()).toBe(false);

    probe.mockResolvedValue(true);
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(isConnected()).toBe(true);
  });
});

/** Holds back the answer to the next probe. Returns a function that sends it. */
function holdNextAnswer(): (isUp: boolean) => Promise<void> {
  const { promise, resolve } = createDeferred<boolean>();
  probe.mockReturnValueOnce(promise);
  return async (isUp) => {
    resolve(isUp);
    await vi.advanceTimersByTimeAsync(0);
  };
}
