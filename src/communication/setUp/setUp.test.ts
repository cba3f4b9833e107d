/*
 * Drives the provisioner and the server tracker through setting up a new device in a pretend home.
 * Time moves only when a test lets it pass, so retries and time limits can be checked to the
 * millisecond. The provisioner is shared by the tests and has to be reset after each one.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { provisioningEvents } from '#/platform/provisioning';
import { useConnectionStore } from '../connections/connectionStore';
import { PretendHome } from '../managers/testing/PretendHome';
import {
  RestServerConnectionState as Server,
  onboardingDeviceRestServerTracker as tracker,
} from './onboardingDeviceRestServerTracker';
import {
  onboardingProvisioner as provisioner,
  OnboardingProvisioningState as State,
} from './onboardingProvisioner';

/**
 * Also lets promise callbacks run between the timers, so that steps which await an answer can go
 * on within the time that passes.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);

let home: PretendHome;
beforeEach(() => {
  home = new PretendHome();
  provisioner.subscribeProvisioningEvent();
  // Subscribes twice on purpose: the first test expects one call of the success callback, so a
  // repeated subscription must not report an event twice.
  provisioner.subscribeProvisioningEvent();
});
afterEach(() => {
  provisioner.reset();
  home.stop();
});

it('tracks the provisioning, and reports its success before the app connects the device', () => {
  const success = vi.fn(() => provisioner.getOnboardingProvisioningState());
  provisioner.setProvisioningSuccessCallback(success);
  provisioner.setOnboardingProvisioningState(State.RUNNING);
  const states = [2, 3, 5, 6, 1].map((status) => {
    provisioningEvents.emit(status);
    return provisioner.getOnboardingProvisioningState();
  });
  expect(states).toEqual([State.RUNNING, State.RUNNING, State.SUCCESS, State.ERROR, State.IDLE]);
  // The callback still reads RUNNING, so it has to run before status 5 turns the state into
  // SUCCESS.
  expect(success.mock.results).toEqual([{ type: 'return', value: State.RUNNING }]);
  provisioner.reset();
  provisioningEvents.emit(3);
  expect(provisioner.isOnboardingProvisioningCompleted()).toBe(true);
});

it('restarts the search every three seconds until the device is connected at home', async () => {
  const lamp = home.addDevice('lamp', { hardwareRevision: '3', onboardingComplete: false });
  lamp.isAnnounced = false;
  provisioner.setConnectionGetter(useConnectionStore.getState().getConnection);
  provisioner.setOnboardingProvisioningState(State.SKIP);
  home.start();
  provisioner.startOnboardingDeviceMdnsDiscovery('somebody else');
  // This second search has to replace the one for the other id.
  provisioner.startOnboardingDeviceMdnsDiscovery(lamp.id);
  await pass(30_000);
  expect(home.isScanning).toBe(true);
  lamp.isAnnounced = true;
  await pass(3_000);
  expect(home.routeTo(lamp)).toBe('local connected');
  await pass(3_000);
  expect(home.isScanning).toBe(false);
  expect(provisioner.getOnboardingDeviceId()).toBe('');
  expect(provisioner.getOnboardingProvisioningState()).toBe(State.IDLE);
});

it.each([
  ['answers at once', 0, 9_000, Server.CONNECTED],
  ['answers the second ping', 10_000, 11_500, Server.CONNECTED],
  ['never answers', Number.POSITIVE_INFINITY, 15_500, Server.CONNECTION_SKIPPED_OR_FAILED],
])('reports a server as ready that %s', async (_, startsAfter, readyAfter, outcome) => {
  const lamp = home.addDevice('lamp', { hardwareRevision: '3' });
  lamp.isFrozen = startsAfter > 0;
  provisioner.setOnboardingProvisioningState(State.RUNNING);
  void tracker.startHealthCheck(lamp.record.accessToken!, lamp.address);
  // An infinite delay doesn't fit into a timer, which would then fire almost at once, so the lamp
  // that never answers gets none.
  if (lamp.isFrozen && Number.isFinite(startsAfter)) setTimeout(() => lamp.thaw(), startsAfter);
  await pass(readyAfter - 1);
  expect(tracker.isServerReady()).toBe(false);
  await pass(1);
  expect(tracker.getServerState()).toBe(outcome);
});
