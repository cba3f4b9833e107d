import { once } from 'node:events';
import { unpack } from 'msgpackr';
import createMulticastDns from 'multicast-dns';
import { expect, it, onTestFinished } from 'vitest';
import { packCall, startPhoneWithApp } from './testing/startPhoneWithApp.ts';

// The phone serves only one page of the app at a time: the one that was opened last.
it('a new page still finds lamps when the old page disconnects late', async () => {
  const LAMPS = `_next${process.pid}._tcp`; // no other lamp on this machine has this type
  const phone = await startPhoneWithApp();
  onTestFinished(() => phone.close());

  /** Opens a page that searches for lamps. */
  async function openSearchingPage(name: string) {
    const page = phone.connect(name);
    onTestFinished(() => page.terminate());
    await once(page, 'open');
    page.send(packCall({ id: 'any-call', method: 'mdnsScan', args: [LAMPS] }));
    await once(page, 'message'); // the phone's answer
    return page;
  }

  const oldPage = await openSearchingPage('old-page');
  oldPage.pause(); // so it stays connected when the phone begins to serve the new page
  const newPage = await openSearchingPage('new-page');
  const messages: object[] = [];
  newPage.on('message', (bytes: Buffer) => messages.push(unpack(bytes)));

  oldPage.terminate(); // ends the search of the old page, but must not end that of the new one
  startAnsweringLamp(LAMPS);

  await expect.poll(() => messages[0]).toMatchObject({ m: 'mdnsFound', a: [LAMPS, { port: 3333 }] });
});

/** Starts a lamp that answers all searches over mDNS until the test ends. It sends everything at once. */
function startAnsweringLamp(type: string) {
  const lamp = createMulticastDns({ interface: '127.0.0.1', bind: '0.0.0.0' });
  onTestFinished(() => void lamp.destroy());
  const name = `Lamp.${type}.local`;
  lamp.on('query', () =>
    lamp.respond([
      { name: `${type}.local`, type: 'PTR', ttl: 120, data: name },
      { name, type: 'SRV', ttl: 120, data: { port: 3333, target: 'lamp.local' } },
      { name, type: 'TXT', ttl: 120, data: [] },
      { name: 'lamp.local', type: 'A', ttl: 120, data: '127.0.20.7' },
    ]),
  );
}
