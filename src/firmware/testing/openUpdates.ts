import type { DeviceRecord } from '#/devices/devicesSlice';

interface Device {
  deviceId: string;
}

/** Returns what the list of firmware updates does and shows. Call this after the test app has started. */
export async function openUpdates(getDevices: () => DeviceRecord[]) {
  const { useUpdateQueueStore } = await import('../updateQueueStore');
  const { runUpdates } = await import('../updates/runUpdates');
  const { announceUpdates } = await import('../updates/announceUpdates');
  const { reportFirmware, FWUpdateEvent } = await import('#/communication/clients/firmwareReports');
  const { updateUtils } = await import('../updateUtils');
  const getList = useUpdateQueueStore.getState;

  return {
    /** Opens the list, which checks for updates if necessary. */
    open: () => getList().refreshIfNeeded(getDevices()),
    /** Checks all devices. Resolves to whether that has worked. */
    checkAgain: () => getList().refreshQueue(getDevices()),
    /** Forgets everything that was found before, as at the start of the app. */
    reset: () => useUpdateQueueStore.setState({ lastRefresh: undefined, queue: {} }),
    toggleSelection: ({ deviceId }: Device) => getList().toggleQueueItemSelection(deviceId),
    /** Selects these devices, and removes all others from the list. */
    selectOnly(devices: Device[]): void {
      const ids = devices.map(({ deviceId }) => deviceId);
      for (const id of Object.keys(getList().queue)) if (!ids.includes(id)) getList().deleteQueueItem(id);
      getList().selectAll();
    },
    /** Updates all selected devices. */
    install: runUpdates,
    announceUpdates,
    /** Handles the version that a device reports when it reconnects. */
    reportVersion: (device: DeviceRecord, fwVersion: string) =>
      reportFirmware({ eventSource: FWUpdateEvent.WEB_SOCKET, device, data: { fwVersion }, updateUtils }),

    /** Returns the updates that are listed now, by device. */
    getOffers: () => getList().queue,
    setOffers: (queue: ReturnType<typeof getList>['queue']) => useUpdateQueueStore.setState({ queue }),
    has: ({ deviceId }: Device) => getList().getQueueItem(deviceId) !== undefined,
  };
}
