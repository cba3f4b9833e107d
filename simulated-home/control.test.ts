import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type ControlTicket, ticketPath } from './control.ts';
import type { SimulatedDevice } from './devices/simulatedDevice.ts';
import { createCaller } from './testing/createCaller.ts';
import { sendCommand } from './testing/sendCommand.ts';
import { type SimulatedHome, startSimulatedHome } from './testing/startSimulatedHome.ts';

// The commands of `npm run home` control a running home over HTTP. They find the address and the token for that in a "ticket",
// a file in the home's folder.

let home: SimulatedHome;
let lamp: SimulatedDevice;
let ticket: ControlTicket;

beforeEach(async () => {
  home = await startSimulatedHome();
  lamp = home.device('Dining lamp');
  ticket = JSON.parse(readFileSync(ticketPath(home.folder), 'utf8'));
});
afterEach(() => home.close());

describe('the control of the home', () => {
  it('obeys nobody without its token', async () => {
    const answer = await fetch(urlOf('cloud', 'off'), { method: 'POST', body: '{}' });

    expect(answer.status).toBe(403);
    expect(home.cloud.connected).toBe(true);
  });

  it('freezes a lamp until it is thawed', async () => {
    await control('Dining lamp', 'freeze');
    const ping = sendCommand(lamp, { type: 'ping' }, { signal: AbortSignal.timeout(400) });
    await expect(ping).rejects.toThrow(/timeout/);

    await control('Dining lamp', 'thaw');
    expect((await sendCommand(lamp, { type: 'ping' })).body).toMatchObject({ type: 'pong' });
  });

  it.each([
    ['Dining lamp', { stop: 'freeze', resume: 'thaw', getHost: () => lamp.address }],
    ['cloud', { stop: 'off', resume: 'on', getHost: () => new URL(home.cloud.url).hostname }],
  ])('tells phones whether they can reach the %s', async (name, { stop, resume, getHost }) => {
    await control(name, stop);
    expect(await isReachable(getHost())).toBe(false);

    await control(name, resume);
    expect(await isReachable(getHost())).toBe(true);
  });

  it('moves a device to another address', async () => {
    const address = `${home.subnet}.199`;

    await control('Dining lamp', 'move', { address });

    expect(lamp.address).toBe(address);
    expect((await sendCommand(lamp, { type: 'ping' })).body).toMatchObject({ type: 'pong' });
  });

  it('refuses to move the cloud', async () => {
    const answer = await control('cloud', 'move', { address: `${home.subnet}.199` });

    expect(answer.status).toBe(400);
  });

  it('simulates a fault as often as requested', async () => {
    await control('Dining lamp', 'fault', { what: 'ping', body: { type: 'error' }, times: 1 });

    expect((await sendCommand(lamp, { type: 'ping' })).body).toMatchObject({ type: 'error' });
    expect((await sendCommand(lamp, { type: 'ping' })).body).toMatchObject({ type: 'pong' });
  });

  it('shows what a device has received, without its access token', async () => {
    await sendCommand(lamp, { type: 'ping' });

    const received = await readJournal('Dining lamp');

    expect(received).toContain('"ping"');
    expect(received).not.toContain(lamp.record.accessToken);
  });

  it('shows what the cloud has received, without passwords, keys and tokens', async () => {
    const { demoAccount } = home.cloud;
    const demo = await createCaller(home.cloud).logIn(demoAccount);
    const { body: settingsWithKeys } = await demo('GET /settings');
    await demo('POST /settings', settingsWithKeys);

    const received = await readJournal('cloud');

    expect(received).toContain('Dining lamp');
    expect(received).not.toContain(lamp.record.aesKey);
    expect(received).not.toContain(lamp.record.accessToken);
    expect(received).not.toContain(demoAccount.password);
    expect(received).not.toContain(demo.account.accountToken);
  });
});

const urlOf = (thing: string, action: string) =>
  `${ticket.url}/things/${encodeURIComponent(thing)}/${action}`;

/** Does something to a device or to the cloud, like a command of `npm run home`. */
const control = (thing: string, action: string, body: object = {}) =>
  fetch(urlOf(thing, action), {
    method: 'POST',
    headers: { 'X-Home-Token': ticket.token },
    body: JSON.stringify(body),
  });

async function readJournal(thing: string): Promise<string> {
  const answer = await fetch(urlOf(thing, 'received'), { headers: { 'X-Home-Token': ticket.token } });
  return answer.text();
}

/** Asks like a phone, which has no token. */
async function isReachable(host: string): Promise<boolean> {
  const answer = await fetch(`${ticket.url}/reachable/${host}`);
  return ((await answer.json()) as { reachable: boolean }).reachable;
}
