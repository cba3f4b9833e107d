import { useEffect, useRef } from 'react';
import { useDeviceStateStore } from '#/communication/connections/deviceStateStore';
import { getCurrentTimestamp } from '#/devices/effects/airPuvraScenarios';
import type { Effect } from '#/devices/effects/effect';
import { DevicePowerStatus } from '#/devices/products/deviceTypes';
import { useStoreScenarioEnd } from '#/effects/playing/useStoreScenarioEnd';

const runsSomewhere = ({ id }: Effect) =>
  Object.values(useDeviceStateStore.getState().deviceState).some(
    ({ status, active_scene }) => status === DevicePowerStatus.ON && String(active_scene) === String(id),
  );

/** All purifiers share the end: their last start sets it, and it stays while one of them still runs the scenario. */
export function useStoredEnd(scenario: Effect, isActive: boolean): void {
  const storeEnd = useStoreScenarioEnd();
  const wasActive = useRef(isActive);
  useEffect(() => {
    const hasStarted = isActive && !wasActive.current;
    wasActive.current = isActive;
    const { running_until = 0 } = scenario;
    // Where none lies ahead, the countdown that begins now has stored one.
    const isOfEarlierStart = hasStarted && running_until > getCurrentTimestamp();
    const isOver = !isActive && running_until > 0 && !runsSomewhere(scenario);
    if (isOfEarlierStart || isOver) void storeEnd(scenario, isActive);
  }, [isActive]);
}

/** Forgets the end of a scenario that stops before its time: it would be taken for that of the next run. */
export function useEarlyEnd(running: Effect | undefined): void {
  const storeEnd = useStoreScenarioEnd();
  const last = useRef(running);
  useEffect(() => {
    const before = last.current;
    last.current = running;
    if (before && before.id !== running?.id && !runsSomewhere(before)) void storeEnd(before, false);
  }, [running?.id]);
}
