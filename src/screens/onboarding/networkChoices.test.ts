import { expect, it, vi } from 'vitest';
import { getNetworkChoices } from './networkChoices';

const warn = vi.hoisted(() => vi.fn());
vi.mock('#/core/logging/log', () => ({ warnS: warn }));

const hex = (text: string) => Buffer.from(text).toString('hex');

it('lists each readable network once, with its strongest signal', () => {
  const networks = [
    { ssid: hex('Home'), rssi: -80 },
    { ssid: hex('Gäste'), rssi: -60 },
    { ssid: hex('Home'), rssi: -40 },
    { ssid: hex('  '), rssi: -10 },
    { ssid: 'c3', rssi: -10 },
    { ssid: 'xyz', rssi: -10 },
  ];
  expect(getNetworkChoices({ networks, bleUuid: '' })).toEqual([
    { ssid: 'Home', rssi: -40 },
    { ssid: 'Gäste', rssi: -60 },
  ]);
  expect(warn).toHaveBeenCalledTimes(2);
  expect(getNetworkChoices({ networks: [{ ssid: 'cafe', rssi: -1 }], bleUuid: 'a' })).toEqual([
    { ssid: 'cafe', rssi: -1 },
  ]);
});
