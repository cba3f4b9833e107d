import makeMdns from 'multicast-dns';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { type SimulatedHome, startSimulatedHome } from '../testing/startSimulatedHome.ts';
import { CipherChain } from './cipher.ts';

// Newer devices announce themselves to the network over mDNS, so that phones find them.

let home: SimulatedHome;
beforeAll(async () => {
  home = await startSimulatedHome();
});
afterAll(() => home.close());

it('a lamp announces its id and its encrypted state', async () => {
  const { deviceId, address, record } = home.device('Sofa lamp');

  const texts = await readAnnouncement(address);

  expect(texts).toContain(`localDeviceId=${deviceId}`);
  const encryptedState = texts.find((text) => text.startsWith('state='))!.slice('state='.length);
  const VECTOR_OF_ALL_DEVICES = Buffer.from('b0e2c51fa8d04bc2e91f5a03dcb8e4f1', 'hex');
  const cipher = new CipherChain(record.aesKey, VECTOR_OF_ALL_DEVICES);
  const state = cipher.decrypt(Buffer.from(encryptedState, 'base64')).trim();
  // Off; white light; red, green and blue; 2700 kelvin; 50 % bright.
  expect(state).toBe('0;cct;255;255;255;2700;50');
});

it('a purifier announces no state', async () => {
  const texts = await readAnnouncement(home.device('Air purifier').address);

  expect(texts).toContain('state=NA'); // "not available"
});

/** Asks for all devices over mDNS until the device at this address answers. Resolves to the texts that it announces. */
async function readAnnouncement(address: string): Promise<string[]> {
  const mdns = makeMdns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void mdns.destroy());
  let texts: string[] = [];
  mdns.on('response', ({ answers }) => {
    const isFromDevice = answers.some((answer) => answer.type === 'A' && answer.data === address);
    const announcement = answers.find((answer) => answer.type === 'TXT');
    if (isFromDevice && announcement) texts = (announcement.data as Buffer[]).map(String);
  });
  await vi.waitFor(() => {
    mdns.query('_pmrrest._tcp.local', 'PTR'); // again each time, because an answer can get lost
    expect(texts, `announcement of ${address}`).not.toEqual([]);
  });
  return texts;
}
