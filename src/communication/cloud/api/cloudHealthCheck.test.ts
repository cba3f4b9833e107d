import { beforeEach, expect, it, vi } from 'vitest';
import { cloudHealthCheck, useCloudHealthCheckStore } from './cloudHealthCheck';

const { probe } = vi.hoisted(() => ({ probe: vi.fn<() => Promise<boolean>>() }));
vi.mock('#/core/requests/appService', () => ({ appService: { checkInternetConnection: probe } }));

beforeEach(() => {
  vi.useFakeTimers();
  probe.mockReset();
  cloudHealthCheck.stop();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});

it('reports an outage after the first failed probe', async () => {
  probe.mockResolvedValue(false);
  cloudHealthCheck.start();

  await vi.advanceTimersByTimeAsync(1999);
  expect(isConnected()).toBe(true);
  await vi.advanceTimersByTimeAsync(1);
  expect(isConnected()).toBe(false);
});

it('reports the end of an outage after the first successful probe, and then stops', async () => {
  probe.mockResolvedValue(false);
  cloudHealthCheck.start();
  await vi.advanceTimersByTimeAsync(2000);

  probe.mockResolvedValue(true);
  await vi.advanceTimersByTimeAsync(1999);
  expect(isConnected()).toBe(false);
  await vi.advanceTimersByTimeAsync(1);
  expect(isConnected()).toBe(true);

  await vi.advanceTimersByTimeAsync(10_000);
  expect(probe).toHaveBeenCalledTimes(2);
});

it('does not postpone the probe when more calls get no answer', async () => {
  probe.mockResolvedValue(false);
  for (let call = 0; call < 4; call++) {
    cloudHealthCheck.startUnlessRunning();
    await vi.advanceTimersByTimeAsync(500);
  }
  expect(isConnected()).toBe(false);
});

it('postpones the probe after each server error', async () => {
  probe.mockResolvedValue(false);
  cloudHealthCheck.start();
  await vi.advanceTimersByTimeAsync(1500);
  cloudHealthCheck.start();

  await vi.advanceTimersByTimeAsync(1999);
  expect(probe).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(probe).toHaveBeenCalledOnce();
});

it('ignores a late answer to an earlier probe', async () => {
  const answerFirst = holdAnswer();
  const answerSecond = holdAnswer();
  cloudHealthCheck.start();
  await vi.advanceTimersByTimeAsync(4000);

  await answerSecond(false);
  await answerFirst(true);

  expect(isConnected()).toBe(false);
});

it('probes the cloud again if a late answer reports a new outage', async () => {
  const answerFirst = holdAnswer();
  const answerSecond = holdAnswer();
  cloudHealthCheck.start();
  await vi.advanceTimersByTimeAsync(4000);
  await answerFirst(true);
  expect(isConnected()).toBe(true);

  await answerSecond(false);
  expect(isConnected()).toBe(false);

  probe.mockResolvedValue(true);
  await vi.advanceTimersByTimeAsync(2000);
  expect(isConnected()).toBe(true);
});

/** Delays the answer to the next probe. Returns a function that sends it. */
function holdAnswer() {
  let answer = (_isConnected: boolean) => {};
  const held = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  probe.mockReturnValueOnce(held);
  return async (isConnected: boolean) => {
    answer(isConnected);
    await vi.advanceTimersByTimeAsync(0);
  };
}

function isConnected() {
  return useCloudHealthCheckStore.getState().isConnected;
}
