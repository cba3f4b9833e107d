import { holdsDevice, toDeviceRef } from '#/devices/deviceRef';
import { type Choices, LONG_MS } from '../homeDeeds';
import type { VirtualPhone } from './startVirtualPhone';

const HOUR_MS = 3_600_000;

/** What a phone can do without any device. Of a timer, lamps have to take it first, and it answers which one. */
export const moreDeeds: Record<string, (phone: VirtualPhone, choices: Choices) => unknown> = {
  /** Off looks the same whether it is from before or from after. */
  switchRoutine(phone, { pick }) {
    const routine = pick(phone.getRoutines(phone.store.getState()));
    if (routine)
      phone.store.dispatch(phone.routineActions.updateRoutine({ ...routine, isEnabled: !routine.isEnabled }));
  },
  setPort({ store, musicSyncActions }, { number }) {
    store.dispatch(musicSyncActions.updateNetworkState({ broadcastPort: 60_000 + number() }));
  },
  makeGroup({ store, deviceGroupActions }, { fresh }) {
    const name = fresh();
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
  /** It ends soon, or when everybody has long been judged. */
  async toggleTimer({ store, getTimers, startTimer, stopTimer }, { pick, number }) {
    const timer = pick(getTimers(store.getState()));
    if (!timer) return undefined;
    const isShort = timer.duration < LONG_MS && number() % 2 > 0;
    if (timer.runningUntil) await stopTimer(timer);
    else await startTimer(isShort ? timer : { ...timer, duration: 3 * HOUR_MS });
    return timer.id;
  },
  /** Somebody resets a lamp and sets it up again: it has another key then. */
  setUpAgain({ store, getDeviceList, deviceActions, removeDevice }, { pick, fresh, number }) {
    const device = pick(getDeviceList(store.getState()));
    if (!device) return;
    const { localDeviceId } = device;
    const aesKey = String(number()).padStart(32, '0');
    removeDevice(device);
    const keys = { aesKey, accessToken: aesKey.slice(12) };
    store.dispatch(deviceActions.addDevice({ ...device, ...keys, name: fresh(), onboardingComplete: false }));
    store.dispatch(deviceActions.updateDevice({ localDeviceId, onboardingComplete: true }));
  },
};
