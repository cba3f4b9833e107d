import { beforeEach, expect, it, vi } from 'vitest';
import { cloudHealthCheck, useCloudHealthCheckStore } from './cloudHealthCheck';

const { probe } = vi.hoisted(() => ({ probe: vi.fn<() => Promise<boolean>>() }));
vi.mock('#/core/requests/appService', () => ({ appService: { checkInternetConnection: probe } }));

const isConnected = () => useCloudHealthCheckStore.getState().isConnected;
const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

beforeEach(() => {
  vi.useFakeTimers();
  probe.mockReset();
  cloudHealthCheck.stop();
  useCloudHealthCheckStore.getState().setIsConnected(true);
});

it('reports an outage from the first failed probe to the first successful one, and then stops', async () => {
  const start = Date.now();
  probe.mockImplementation(async () => Date.now() - start >= 7000);
  cloudHealthCheck.start();
  await pass(1999);
  expect(isConnected()).toBe(true);
  await pass(1);
  expect(isConnected()).toBe(false);
  await pass(5999);
  expect(isConnected()).toBe(false);
  await pass(1);
  expect(isConnected()).toBe(true);
  await pass(10_000);
  expect(probe).toHaveBeenCalledTimes(4);
});

it('does not postpone the probe when calls get no answer', async () => {
  probe.mockResolvedValue(false);
  for (let call = 0; call < 4; call++) {
    cloudHealthCheck.startUnlessRunning();
    await pass(500);
  }
  expect(isConnected()).toBe(false);
});

it('restarts the interval after each further error', async () => {
  probe.mockResolvedValue(false);
  cloudHealthCheck.start();
  await pass(1500);
  cloudHealthCheck.start();
  await pass(1999);
  expect(probe).not.toHaveBeenCalled();
  await pass(1);
  expect(probe).toHaveBeenCalledOnce();
});

it('uses the result of the latest probe when a stalled cloud answers late', async () => {
  const answers: ((isConnected: boolean) => void)[] = [];
  probe.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  cloudHealthCheck.start();
  await pass(4000);
  answers[1]!(false);
  await pass(0);
  answers[0]!(true);
  await pass(0);
  expect(isConnected()).toBe(false);
  await pass(2000);
  await pass(2000);
  answers[2]!(true);
  await pass(0);
  expect(isConnected()).toBe(true);
  answers[3]!(false);
  await pass(0);
  expect(isConnected()).toBe(false);
  await pass(2000);
  answers[4]!(true);
  await pass(0);
  expect(isConnected()).toBe(true);
});
