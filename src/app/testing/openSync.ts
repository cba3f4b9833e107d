import type { store as appStore } from '#/app/store';

/**
 * Whatever tests know of how a phone keeps its lists in step with the cloud and the other phones: they ask
 * for it here, and look no deeper themselves.
 */
export async function openSync({ getState, dispatch }: typeof appStore) {
  const { findFreeNumber } = await import('#/communication/cloud/sync/freeNumbers');
  const { keptNames } = await import('#/communication/cloud/document/homeLists');
  const { hasUnsavedChanges } = await import('#/communication/cloud/sync/settingsSyncSlice');
  const { effectsExchange, homeExchange } = await import('#/communication/cloud/sync/sharedLists');
  const signals = await import('#/communication/cloud/sync/syncSignals');
  return {
    findFreeNumber,
    /** Whether the cloud has yet to take something of what the user did. */
    hasUnsavedChanges: () => hasUnsavedChanges(getState(), keptNames),
    /** Whether the cloud and this phone are in step, and nothing that was on its way could change that. */
    isQuiet: () => homeExchange.isQuiet() && effectsExchange.isQuiet(),
    /** Completes once it holds the home as the cloud has it. */
    untilRead: () => homeExchange.untilRead(),
    /** Asks the cloud for the home as after a start. */
    readHome: () => void dispatch(signals.syncDataFromCloudSignal()),
    /** Asks for the home and the effects as when the channel is back. */
    readEverything: () => void dispatch(signals.channelOpenSignal()),
    /** The cloud has given a device another id. */
    noteCloudId: (ids: { localDeviceId: string; cloudDeviceId: string }) =>
      void dispatch(signals.cloudDeviceIdUpdateSignal(ids)),
  };
}
