/*
 * Checks how host names turn into addresses with a simulated phone: a name that a device announces
 * in the local network, a plain address, localhost and a public name. Every test starts its own
 * phone and closes it afterwards.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { lookUpHost } from './network';
import { startMdnsLamp } from './testing/startMdnsLamp';
import { startTestPhone, type TestPhone } from './testing/startTestPhone';

// The phone in these tests is simulated, and sends nothing off this machine.
let phone: TestPhone;
beforeEach(async () => {
  phone = await startTestPhone();
});
afterEach(() => phone.close());

describe('the address of a host', () => {
  it('comes from the device with that name, whatever the case of its letters', async () => {
    const id = process.pid; // other tests on this machine use other names
    startMdnsLamp({ service: '_any._tcp', host: `lamp-${id}.local`, address: '127.0.20.30' });

    // The lamp announces "lamp-" and the lookup asks for "LAMP-", so a comparison that respects
    // case would fail here.
    expect(await lookUpHost(`LAMP-${id}.local`)).toBe('127.0.20.30');
  });

  it('stays the same if the app already has the address instead of a name', async () => {
    expect(await lookUpHost('10.1.2.3')).toBe('10.1.2.3');
  });

  it('is 127.0.0.1 for the phone itself', async () => {
    expect(await lookUpHost('localhost')).toBe('127.0.0.1');
  });

  it('is null if only the internet knows the name', async () => {
    expect(await lookUpHost('example.com')).toBeNull();
  });
});
