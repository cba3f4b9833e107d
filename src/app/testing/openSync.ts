import type { store as appStore } from '#/app/store';

/**
 * Whatever tests know of how a phone keeps its lists in step with the cloud and the other phones: they ask
 * for it here, and look no deeper themselves.
 */
export async function openSync({ getState, dispatch }: typeof appStore) {
  const { findFreeNumber } = await import('#/communication/cloud/sync/freeNumbers');
  const { keptNames } = await import('#/communication/cloud/sync/homeLists');
  const { claimsOf, hasUnsavedChanges, settingsSyncActions } = await import(
    '#/communication/cloud/sync/settingsSyncSlice'
  );
  const signals = await import('#/communication/cloud/sync/syncSignals');
  return {
    findFreeNumber,
    /** Whether the cloud has yet to take something of what the user did. */
    hasUnsavedChanges: () => hasUnsavedChanges(getState(), keptNames),
    /** Whether it stands up for something that another phone's list could still undo. */
    hasClaims: () => claimsOf(getState().settingsSync, keptNames).length > 0,
    /** Whether it holds the home as it is, and reads no more by itself. */
    isCurrent: () => getState().settingsSync.isCurrent,
    /** Trusts nothing any more that it has read, as after a start. */
    forgetReads: () => void dispatch(settingsSyncActions.noteStart()),
    /** Asks the cloud for the home as after a start. */
    readHome: () => void dispatch(signals.syncDataFromCloudSignal()),
    /** Asks for the home and the effects as when the channel is back. */
    readEverything: () => void dispatch(signals.channelOpenSignal()),
    /** The cloud has given a device another id. */
    noteCloudId: (ids: { localDeviceId: string; cloudDeviceId: string }) =>
      void dispatch(signals.cloudDeviceIdUpdateSignal(ids)),
  };
}
