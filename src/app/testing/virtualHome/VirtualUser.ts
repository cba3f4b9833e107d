import type { UnknownAction } from '@reduxjs/toolkit';
import { logoutActions } from '#/communication/cloud/api/logoutActions';
import { syncedListNames } from '#/communication/cloud/document/homeLists';
import { hasUnsavedChanges } from '#/communication/cloud/sync/settingsSyncSlice';
import { type DeviceRef, holdsDevice } from '#/devices/deviceRef';
import type { DeviceRecord } from '#/devices/devicesSlice';
import type { Effect } from '#/devices/effects/effect';
import type { Automation } from '#/devices/schedules/automation';
import type { Routine } from '#/devices/schedules/routinesSlice';
import { findNamed } from '../findNamed';
import { createRoom, createRoutine, createTimer } from '../newRecords';
import { type HeldMessage, holdNext, type Message } from './interceptRequests';
import type { VirtualPhone } from './startVirtualPhone';
import type { Conditions } from './VirtualCloud';
import type { VirtualHome } from './VirtualHome';
import { passTimeUntil } from './virtualTime';

/** A user of a virtual home, who changes it on a phone of their own. Records are identified by their names. */
export class VirtualUser {
  readonly name: string;
  readonly #home: VirtualHome;

  constructor(name: string, home: VirtualHome) {
    this.name = name;
    this.#home = home;
  }

  get phone(): VirtualPhone {
    return this.#home.getPhone(this.name);
  }

  reopenApp(): Promise<unknown> {
    return this.#home.open(this.name);
  }

  closeApp(): void {
    this.#home.closeApp(this.phone);
  }

  logOut(): void {
    this.dispatch(...logoutActions());
  }

  logIn(): void {
    this.phone.logIn();
  }

  /** Makes the phone's clock wrong by some milliseconds. */
  setClockAhead(ahead: number): void {
    this.#home.clocks.get(this.name)!.ahead = ahead;
  }

  /** Changes how the cloud and the network treat the phone. */
  setConditions(conditions: Conditions | undefined): void {
    this.#home.cloud.setConditions(this.name, conditions);
  }

  /** Cuts the phone off from the cloud. */
  goOffline(): void {
    this.setConditions({ isOffline: true });
    this.closeChannel();
  }

  goOnline(): void {
    this.setConditions({ isOffline: false });
    if (this.phone.isOpen) this.openChannel();
  }

  /** Makes the cloud refuse everything that the phone saves, and closes its live channel. The phone can still read. */
  blockSaves(): void {
    this.setConditions({ refusal: 503 });
    this.closeChannel();
  }

  /** Makes the phone's saves get lost on their way to the cloud. Its live channel still works. */
  loseSaves(): void {
    this.setConditions({ losesSaves: true });
  }

  /** Ends what `blockSaves` or `loseSaves` has begun. */
  allowSaves(): void {
    this.setConditions({ refusal: undefined, losesSaves: false });
    if (this.phone.isOpen) this.openChannel();
  }

  /** Waits for the next message of this kind between the phone and the cloud, and holds it on its way. */
  holdNext(message: Message): Promise<HeldMessage> {
    return holdNext(this.#home.cloud, this.name, message);
  }

  /** Makes the phone read the home. Resolves to whether that has worked. */
  async readHome(): Promise<boolean> {
    const { run, homeSync } = this.phone;
    return run(() => homeSync.run()).then(
      () => true,
      () => false,
    );
  }

  /** Waits until the cloud has confirmed everything that the user has changed. */
  untilSaved(): Promise<void> {
    return passTimeUntil(() => !hasUnsavedChanges(this.phone.store.getState(), syncedListNames));
  }

  /** Closes the live channel, on which phones are notified of changes. Requests still work. */
  closeChannel(): void {
    this.phone.channel.connected = false;
  }

  /** Cuts the live channel without the phone noticing. */
  loseChannelUnnoticed(): void {
    this.phone.channel.isDead = true;
  }

  /** Opens a new live channel, after which the phone reads the home again. */
  openChannel(): void {
    this.phone.openChannel();
  }

  dispatch(...actions: UnknownAction[]): void {
    this.phone.run(() => actions.forEach(this.phone.store.dispatch));
  }

  /** Returns the names of the rooms, as the phone shows them. */
  rooms(): string[] {
    return this.#rooms.map(({ name }) => name);
  }

  /** Returns the names of the effects, as the phone shows them. */
  effects(): string[] {
    return this.phone.store.getState().effects.list.map(({ label }) => label);
  }

  /** Returns the names of the automations, as the phone shows them. */
  automations(): string[] {
    return Object.values(this.phone.store.getState().automations).map(({ name }) => name);
  }

  /** Returns the names of the routines, as the phone shows them. */
  routines(): string[] {
    return this.#routines.map(({ name }) => name);
  }

  addRoom(name: string): void {
    this.dispatch(this.phone.roomActions.addRoom(createRoom(name)));
  }

  renameRoom(name: string, newName: string): void {
    this.dispatch(this.phone.roomActions.updateRoom({ ...findNamed(this.#rooms, name), name: newName }));
  }

  removeRoom(name: string): void {
    this.dispatch(this.phone.roomActions.removeRoom(findNamed(this.#rooms, name).id));
  }

  renameGroup(name: string, newName: string): void {
    const group = findNamed(this.phone.getDeviceGroups(this.phone.store.getState()), name);
    this.dispatch(this.phone.deviceGroupActions.updateDeviceGroup({ ...group, name: newName }));
  }

  removeGroup(name: string): void {
    const group = findNamed(this.phone.getDeviceGroups(this.phone.store.getState()), name);
    this.dispatch(this.phone.deviceGroupActions.removeDeviceGroup(group.id));
  }

  /** Takes a device out of its room. Returns how the room has referred to the device. */
  takeOutOfRoom(deviceId: string): DeviceRef {
    const room = this.#rooms.find((room) => holdsDevice(room, deviceId));
    if (!room) throw new Error(`${deviceId} is in no room on ${this.name}'s phone`);
    const device = room.devices.find(({ localDeviceId }) => localDeviceId === deviceId)!;
    this.dispatch(this.phone.roomActions.removeDeviceFromRoom({ id: room.id, device }));
    return device;
  }

  moveToRoom(deviceId: string, room: string): void {
    const device = this.takeOutOfRoom(deviceId);
    this.dispatch(this.phone.roomActions.addDeviceToRoom({ id: findNamed(this.#rooms, room).id, device }));
  }

  /** Adds a lamp of the same product as the first one. */
  setUpLamp(name: string, fields: Partial<DeviceRecord> = {}): void {
    const [lamp] = this.phone.getDeviceList(this.phone.store.getState());
    const { addDevice, updateDevice } = this.phone.deviceActions;
    this.dispatch(
      addDevice({ ...lamp!, ...fields, localDeviceId: name, name, onboardingComplete: false }),
      updateDevice({ localDeviceId: name, onboardingComplete: true }),
    );
  }

  renameDevice(localDeviceId: string, name: string): void {
    this.dispatch(this.phone.deviceActions.updateDevice({ localDeviceId, name }));
  }

  removeDevice(localDeviceId: string): void {
    this.dispatch(this.phone.deviceActions.removeDevice({ localDeviceId }));
  }

  /** Simulates a report from a device to the phone. The phone uploads reports with its user's next change. */
  receiveReport(localDeviceId: string): void {
    this.dispatch(this.phone.deviceActions.updateDevice({ localDeviceId, openSlotCount: Date.now() }));
  }

  /** Adds a routine for the first lamp. By default, the app chooses its number. */
  addRoutine(name: string, { id = this.#findFreeNumber('routines') } = {}): void {
    this.dispatch(this.phone.routineActions.addRoutine(createRoutine({ id, name, lamp: 'Lamp 1' })));
  }

  changeRoutine(name: string, fields: Partial<Routine>): void {
    this.dispatch(this.phone.routineActions.updateRoutine({ ...findNamed(this.#routines, name), ...fields }));
  }

  removeRoutine(name: string): void {
    this.dispatch(this.phone.routineActions.deleteRoutine(findNamed(this.#routines, name).id));
  }

  /** Adds a timer for the first lamp. */
  addTimer(name: string): void {
    const id = this.#findFreeNumber('timers');
    this.dispatch(this.phone.timerActions.addTimer(createTimer({ id, name, lamp: 'Lamp 1' })));
  }

  removeTimer(name: string): void {
    this.dispatch(this.phone.timerActions.deleteTimer(findNamed(this.#timers, name).id));
  }

  startTimer(name: string, duration: number): void {
    const { run, startTimer } = this.phone;
    void run(() => startTimer({ ...findNamed(this.#timers, name), duration }));
  }

  /*
   * The phone shows changes of automations and effects only once the cloud has saved them. These methods return a
   * promise, which rejects if the change fails.
   */

  createAutomation(automation: Automation): Promise<void> {
    return this.phone.run(() => this.phone.saveAutomation(automation.id, () => automation));
  }

  changeAutomation(id: string, fields: Partial<Automation>): Promise<void> {
    return this.phone.run(() => this.phone.saveAutomation(id, (stored) => ({ ...stored!, ...fields })));
  }

  removeAutomation(id: string): Promise<void> {
    return this.phone.run(() => this.phone.saveAutomation(id, () => undefined));
  }

  createEffect(label: string): Promise<boolean> {
    const { run, changeEffects } = this.phone;
    return run(() =>
      changeEffects(() => ({ id: this.#findFreeNumber('effects'), label, colors: [], commands: label })),
    );
  }

  /** Changes an effect as the app's form does, which keeps what others have changed in the meantime. */
  changeEffect(label: string, fields: Partial<Effect>): Promise<boolean> {
    const { run, changeEffects, mergeEffect } = this.phone;
    const id = this.#findEffectId(label);
    return run(() =>
      changeEffects((effects) => {
        const opened = effects.find((effect) => effect.id === id)!;
        return mergeEffect(id, opened, { ...opened, ...fields }, effects);
      }),
    );
  }

  removeEffect(label: string): Promise<boolean> {
    const { run, changeEffects } = this.phone;
    const id = this.#findEffectId(label);
    return run(() => changeEffects(() => id));
  }

  #findFreeNumber(kind: 'routines' | 'timers' | 'effects'): number {
    const { run, findFreeNumber } = this.phone;
    return run(() => findFreeNumber(kind));
  }

  #findEffectId(label: string): number {
    const effect = this.phone.store.getState().effects.list.find((effect) => effect.label === label);
    if (!effect) throw new Error(`There is no effect "${label}" on ${this.name}'s phone`);
    return effect.id;
  }

  get #rooms() {
    return this.phone.store.getState().rooms.list;
  }

  get #routines() {
    return this.phone.getRoutines(this.phone.store.getState());
  }

  get #timers() {
    return this.phone.getTimers(this.phone.store.getState());
  }
}
