import type { store as appStore } from '#/app/store';

/**
 * Returns what tests use of the sync between a phone, the cloud and the other phones. Tests don't depend on any other
 * internals of the sync.
 */
export async function openSync({ getState, dispatch }: typeof appStore) {
  const { findFreeNumber } = await import('#/communication/cloud/sync/freeNumbers');
  const { syncedListNames } = await import('#/communication/cloud/document/homeLists');
  const { registerDevice } = await import('#/communication/cloud/registerDevice');
  const { hasUnsavedChanges } = await import('#/communication/cloud/sync/settingsSyncSlice');
  const { effectsSync, homeSync } = await import('#/communication/cloud/sync/sharedLists');
  const signals = await import('#/communication/cloud/sync/syncSignals');
  const { restoreHomeClock } = await import('#/core/cloudTime');
  return {
    findFreeNumber,
    /** Registers a device in the cloud, which gives it an id. */
    registerDevice,
    /** Whether the cloud still lacks some of the user's changes. */
    hasUnsavedChanges: () => hasUnsavedChanges(getState(), syncedListNames),
    /** Whether the cloud and this phone are in sync, and nothing in flight could change that. */
    isQuiet: () => homeSync.isQuiet() && effectsSync.isQuiet(),
    /** Resolves once the phone has read the home from the cloud. */
    untilRead: () => homeSync.untilRead(),
    /** Requests the home from the cloud, as after a start. */
    readHome: () => void dispatch(signals.syncDataFromCloudSignal()),
    /** Requests the home and the effects, as after the live channel has reconnected. */
    readEverything: () => void dispatch(signals.channelOpenSignal()),
    /** Makes the phone believe that it is this much earlier in the cloud, until the cloud responds again. */
    setCloudTimeBack: (milliseconds: number) =>
      void restoreHomeClock({ ahead: milliseconds, heardAt: Date.now() }),
  };
}
