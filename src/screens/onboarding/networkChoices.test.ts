import { describe, expect, it, vi } from 'vitest';
import { getNetworkChoices } from './networkChoices';

const logWarning = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ warnS: logWarning }));

// `bleUuid` is the Bluetooth address of the device. It is empty if the device is set up over its own Wi-Fi.
describe('the networks that a new device offers', () => {
  it('are listed once, with their strongest signal', () => {
    const networks = [
      { ssid: encode('Home'), rssi: -80 },
      { ssid: encode('Gäste'), rssi: -60 },
      { ssid: encode('Home'), rssi: -40 },
    ];

    expect(getNetworkChoices({ networks, bleUuid: '' })).toEqual([
      { ssid: 'Home', rssi: -40 },
      { ssid: 'Gäste', rssi: -60 },
    ]);
  });

  it('are left out if their names are blank or can’t be read', () => {
    logWarning.mockClear();
    const networks = [
      { ssid: encode('  '), rssi: -10 },
      { ssid: 'c3', rssi: -10 }, // only the first half of a letter
      { ssid: 'xyz', rssi: -10 }, // not hexadecimal
    ];

    expect(getNetworkChoices({ networks, bleUuid: '' })).toEqual([]);
    expect(logWarning).toHaveBeenCalledTimes(2); // for those that can't be read
  });

  it('have plain names if they come over Bluetooth', () => {
    const networks = [{ ssid: 'cafe', rssi: -40 }]; // could be hexadecimal, too

    expect(getNetworkChoices({ networks, bleUuid: 'lamp' })).toEqual(networks);
  });
});

/** Encodes the name of a network as devices send it over Wi-Fi. */
function encode(ssid: string): string {
  return Buffer.from(ssid).toString('hex');
}
