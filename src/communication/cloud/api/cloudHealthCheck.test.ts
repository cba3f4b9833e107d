import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { appService } from '#/core/requests/appService';
import { RequestFailure } from '#/core/requests/request';
import { createRefusal } from '#/core/requests/testing/createRefusal';
import { createDeferred } from '#/core/testing/createDeferred';
import { cloudHealthCheck, useCloudHealthCheckStore } from './cloudHealthCheck';
import { callWithErrorPolicy, type SpecialOperation } from './errorPolicy';

// When a request fails, the cloud may be down. The app then probes it every two seconds until it answers.

const getNetworkState = vi.hoisted(() => vi.fn());
vi.mock('#/platform/network', () => ({ getNetworkState }));

const INTERVAL = 2_000;
const probe = vi.spyOn(appService, 'checkInternetConnection');
const isConnected = () => useCloudHealthCheckStore.getState().isConnected;

beforeEach(() => {
  vi.useFakeTimers();
  probe.mockReset().mockResolvedValue(false);
  getNetworkState.mockResolvedValue({ isConnected: true });
  useCloudHealthCheckStore.getState().setIsConnected(true);
});
afterEach(() => {
  cloudHealthCheck.stop();
  vi.useRealTimers();
});

describe('the app probes the cloud', () => {
  const noAnswer = new RequestFailure('Network Error', 'http://cloud/x');
  const serverError = createRefusal(503);

  /** Makes a call to the cloud that fails. */
  async function makeFailingCall(failure: RequestFailure, operation?: SpecialOperation): Promise<void> {
    const login = { boundToken: '', readAccountToken: () => '', show: () => {}, handleLogout: () => {} };
    await callWithErrorPolicy(() => Promise.reject(failure), login, operation).catch(() => {});
  }

  it('two seconds after a request without an answer, even if another one follows', async () => {
    await makeFailingCall(noAnswer);
    await vi.advanceTimersByTimeAsync(INTERVAL / 2);
    await makeFailingCall(noAnswer);

    await vi.advanceTimersByTimeAsync(INTERVAL / 2 - 1);
    expect(probe).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(probe).toHaveBeenCalledOnce();
  });

  it('two seconds after the latest server error', async () => {
    await makeFailingCall(serverError);
    await vi.advanceTimersByTimeAsync(INTERVAL / 2);
    await makeFailingCall(serverError);

    await vi.advanceTimersByTimeAsync(INTERVAL - 1);
    expect(probe).not.toHaveBeenCalled();

    await vi.advanceTimersByTimeAsync(1);
    expect(probe).toHaveBeenCalledOnce();
  });

  it('only while the phone has a network', async () => {
    getNetworkState.mockResolvedValue({ isConnected: false });
    await makeFailingCall(noAnswer);

    await vi.advanceTimersByTimeAsync(10 * INTERVAL);
    expect(probe).not.toHaveBeenCalled();
  });

  // A refusal proves that the cloud works.
  it.each<[string, { status: number; operation?: SpecialOperation }]>([
    ['too many requests', { status: 429 }],
    ['a command for an unknown device', { status: 404, operation: 'setDeviceState' }],
    ['a registration with an address that is already in use', { status: 409, operation: 'register' }],
    ['a wrong password', { status: 400, operation: 'changePassword' }],
  ])('not after the refusal of %s', async (_, { status, operation }) => {
    await makeFailingCall(createRefusal(status), operation);

    await vi.advanceTimersByTimeAsync(10 * INTERVAL);
    expect(probe).not.toHaveBeenCalled();
  });
});

it('an outage is reported after the first failed probe', async () => {
  cloudHealthCheck.start();

  await vi.advanceTimersByTimeAsync(INTERVAL - 1);
  expect(isConnected()).toBe(true);

  await vi.advanceTimersByTimeAsync(1);
  expect(isConnected()).toBe(false);
});

describe('the end of an outage', () => {
  beforeEach(async () => {
    cloudHealthCheck.start();
    await vi.advanceTimersByTimeAsync(INTERVAL);
    expect(isConnected()).toBe(false);
    probe.mockReset().mockResolvedValue(true);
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
