import { describe, expect, it } from 'vitest';
import { createVacuum, createWhiteLamp } from '#/devices/testing/deviceRecords';
import { applyClientEvent } from './applyClientEvent';
import { startWithDevice } from './testing/startWithDevice';

// A device can store only a few routines, each in a slot. Old lamps don't count their free slots, so the app does that.
const COUNTED_BY_APP = 'local';
const COUNTED_BY_DEVICE = 'device';

describe('when a device connects,', () => {
  it('the app counts the free slots of a lamp with old firmware', () => {
    const { readRecord } = startWithDevice(createWhiteLamp('lamp', { firmwareVersion: 'V1.1.1.102' }));
    connect('lamp');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_APP);
  });

  it('a lamp with newer firmware counts its own free slots', () => {
    const { readRecord } = startWithDevice(createWhiteLamp('lamp', { firmwareVersion: 'V1.1.1.103' }));
    connect('lamp');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });

  it('a lamp with unknown firmware counts its own free slots', () => {
    const { readRecord } = startWithDevice(createWhiteLamp('lamp', { firmwareVersion: undefined }));
    connect('lamp');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });

  it('a vacuum counts its own free slots, whatever its firmware', () => {
    const { readRecord } = startWithDevice(createVacuum('vacuum', { firmwareVersion: 'V1.0.0.1' }));
    connect('vacuum');

    expect(readRecord()?.slotTrackStatus).toBe(COUNTED_BY_DEVICE);
  });
});

// Each change of the lamp's record is uploaded to the cloud, so a needless one would cost a request.
it('a lamp’s record does not change again when the lamp connects again', () => {
  const lamp = createWhiteLamp('lamp', { firmwareVersion: 'V1.1.1.103' });
  const { onStoreChange } = startWithDevice(lamp);
  connect('lamp');
  expect(onStoreChange).toHaveBeenCalledOnce(); // now the record says that the lamp counts its free slots

  connect('lamp');
  expect(onStoreChange).toHaveBeenCalledOnce();
});

it('a lamp that reports its number of free slots counts them itself', () => {
  const { readRecord } = startWithDevice(createWhiteLamp('lamp'));
  applyClientEvent({ type: 'update_slot_count', payload: { localDeviceId: 'lamp', openSlotCount: 3 } });

  expect(readRecord()).toMatchObject({ openSlotCount: 3, slotTrackStatus: COUNTED_BY_DEVICE });
});

/** Simulates a new connection to the device, which always causes this event. */
function connect(localDeviceId: string): void {
  applyClientEvent({ type: 'update_slot_track_status', payload: { localDeviceId } });
}
