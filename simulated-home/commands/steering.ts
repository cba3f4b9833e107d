import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';
import { parseFields } from './parseFields.ts';

/** A word that the home's control knows by the same name. */
const steer = (word: string, ...usage: HomeCommand['usage']): HomeCommand => ({
  usage,
  async run(name = '', ...fields) {
    await callHome('POST', `/things/${encodeURIComponent(name)}/${word}`, parseFields(fields));
  },
});

/** What can be done to the cloud or to any device. */
export const steering: Record<string, HomeCommand> = {
  off: steer('off', 'off "Kitchen lamp"', 'take it off the network; on brings it back'),
  on: steer('on', 'off "Kitchen lamp at home"', 'cut its links at home; the cloud still reaches it'),
  freeze: steer('freeze', 'freeze cloud', 'connections stay, answers wait'),
  thaw: steer('thaw', 'thaw cloud', 'ends it'),
  set: steer('set', 'set "Kitchen lamp" status=on brightness.percentage=40', 'a hand at the device itself'),
  move: steer('move', 'move "Sofa lamp" address=127.0.20.99', 'the router gives it another address'),
  fault: {
    usage: [
      'fault cloud "GET /settings" status=500 delay=2000 times=1',
      'let it answer wrongly; page="Back soon" shows a page instead',
    ],
    async run(name = '', what = '', ...fields) {
      await callHome('POST', `/things/${encodeURIComponent(name)}/fault`, { ...parseFields(fields), what });
    },
  },
  deafen: steer(
    'deafen',
    'deafen cloud port=4600',
    "the phone at that port doesn't notice for up to 45 seconds that its live channel is dead; requests work",
  ),
  heal: steer('heal', 'heal cloud', 'forget its faults'),
};
