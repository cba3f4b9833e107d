import { holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import type { VirtualPhone } from '../virtualHome/startVirtualPhone';
import type { Choices } from './choices';
import { LONG_MS } from './userActions';

const HOUR_MS = 3_600_000;

/** Actions for simulated homes only. `toggleTimer` waits for the lamps' answers, and resolves to the timer's id. */
export const moreUserActions: Record<string, (phone: VirtualPhone, choices: Choices) => unknown> = {
  /** Switches a routine on or off. Unlike names, these values recur, so an old value looks the same as a new one. */
  switchRoutine(phone, { pick }) {
    const routine = pick(phone.getRoutines(phone.store.getState()));
    if (routine)
      phone.store.dispatch(phone.routineActions.updateRoutine({ ...routine, isEnabled: !routine.isEnabled }));
  },
  setPort({ store, musicSyncActions }, { number }) {
    store.dispatch(musicSyncActions.updateNetworkState({ broadcastPort: 60_000 + number() }));
  },
  makeGroup({ store, deviceGroupActions }, { uniqueName }) {
    const name = uniqueName();
    store.dispatch(deviceGroupActions.addDeviceGroup({ id: name, name, type: 'group', devices: [] }));
  },
  tickMember({ store, getDeviceGroups, getDeviceList, deviceGroupActions }, { pick }) {
    const group = pick(getDeviceGroups(store.getState()));
    const device = pick(getDeviceList(store.getState()));
    if (!group || !device) return;
    const others = group.devices.filter(({ localDeviceId }) => localDeviceId !== device.localDeviceId);
    const devices = holdsDevice(group, device.localDeviceId) ? others : [...others, toDeviceRef(device)];
    store.dispatch(deviceGroupActions.updateDeviceGroup({ ...group, devices }));
  },
  removeGroup({ store, getDeviceGroups, deviceGroupActions }, { pick }) {
    const group = pick(getDeviceGroups(store.getState()));
    if (group) store.dispatch(deviceGroupActions.removeDeviceGroup(group.id));
  },
  /** Starts or stops a timer. A started timer ends either soon, or only after the home has been checked. */
  async toggleTimer({ store, getTimers, startTimer, stopTimer }, { pick, number }) {
    const timer = pick(getTimers(store.getState()));
    if (!timer) return undefined;
    const isShort = timer.duration < LONG_MS && number() % 2 > 0;
    if (timer.runningUntil) await stopTimer(timer);
    else await startTimer(isShort ? timer : { ...timer, duration: 3 * HOUR_MS });
    return timer.id;
  },
  /** Resets a lamp and sets it up again, which gives the lamp another key. */
  setUpAgain({ store, getDeviceList, deviceActions, removeDevice }, { pick, uniqueName, number }) {
    const device = pick(getDeviceList(store.getState()));
    if (!device) return;
    const { localDeviceId } = device;
    const aesKey = String(number()).padStart(32, '0');
    removeDevice(device);
    const keys = { aesKey, accessToken: aesKey.slice(12) };
    store.dispatch(
      deviceActions.addDevice({ ...device, ...keys, name: uniqueName(), onboardingComplete: false }),
    );
    store.dispatch(deviceActions.updateDevice({ localDeviceId, onboardingComplete: true }));
  },
};
