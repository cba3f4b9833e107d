import { describe, expect, it } from 'vitest';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { applyClientEvent } from './applyClientEvent';
import { startWithDevice } from './testing/startWithDevice';

// A device can store only a few routines, each in a slot. Old lamps don't count their free slots, so the app does that.
// The field `slotTrackStatus` of the device's record says who counts.
const COUNTED_BY_APP = 'local';
const COUNTED_BY_DEVICE = 'device';

const lamp = createWhiteLamp('lamp');

/** Reports a new connection. The event has this name because the app then finds out who counts the free slots. */
const reportNewConnection = (localDeviceId: string) =>
  applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId } });

describe('when a device has connected,', () => {
  it.each([
    [
      'the app counts the free slots of a lamp with old firmware',
      { firmwareVersion: 'V1.1.1.102', slotTrackStatus: COUNTED_BY_APP },
    ],
    [
      'a lamp with newer firmware counts its own free slots',
      { firmwareVersion: 'V1.1.1.103', slotTrackStatus: COUNTED_BY_DEVICE },
    ],
    [
      'a lamp with unknown firmware counts its own free slots',
      { firmwareVersion: undefined, slotTrackStatus: COUNTED_BY_DEVICE },
    ],
  ])('%s', (_, { firmwareVersion, slotTrackStatus }) => {
    const { readRecord } = startWithDevice({ ...lamp, firmwareVersion });

    reportNewConnection('lamp');

    expect(readRecord()?.slotTrackStatus).toBe(slotTrackStatus);
  });

  it('a vacuum counts its own free slots, whatever its firmware', () => {
    const { readRecord } = startWithDevice(createVacuum('vacuum', { firmwareVersion: 'V1.0.0.1' }));

    reportNewConnection('vacuum');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });
});

// Each change of a record is uploaded to the cloud, so a needless one would cost a request.
it('only the first of two connections changes the lamp’s record', () => {
  const { onStoreChange } = startWithDevice(lamp);

  reportNewConnection('lamp');
  reportNewConnection('lamp');

  expect(onStoreChange).toHaveBeenCalledOnce();
});

it('a lamp that reports its number of free slots counts them itself', () => {
  const { readRecord } = startWithDevice(lamp);

  applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId: 'lamp', openSlotCount: 3 } });

  expect(readRecord()).toMatchObject({ openSlotCount: 3, slotTrackStatus: COUNTED_BY_DEVICE });
});
