/*
 * Turns command lines into requests to the running home, each a POST to /things/<name>/<action>.
 * Most commands differ only in their action and usage, so one function creates them; "fault" has
 * its own run because it takes an extra argument.
 */
import { callHome } from './callHome.ts';
import type { HomeCommand } from './HomeCommand.ts';
import { parseFields } from './parseFields.ts';

/**
 * The action becomes the last part of the path, and the fields become the body. For example, set
 * "Kitchen lamp" status=on brightness.percentage=40 posts {status: "on", brightness: {percentage:
 * 40}} to /things/Kitchen%20lamp/set.
 */
const createControlCommand = (action: string, ...usage: HomeCommand['usage']): HomeCommand => ({
  usage,
  async run(name = '', ...fields) {
    await callHome('POST', `/things/${encodeURIComponent(name)}/${action}`, parseFields(fields));
  },
});

/** Commands that change the state and the connections of the cloud or a device, and simulate faults. */
export const controlCommands: Record<string, HomeCommand> = {
  off: createControlCommand('off', 'off "Kitchen lamp"', 'takes it off the network; "on" brings it back'),
  on: createControlCommand(
    'on',
    'off "Kitchen lamp at home"',
    'cuts its links at home; the cloud still reaches it',
  ),
  freeze: createControlCommand('freeze', 'freeze cloud', 'stops its answers, but keeps its connections open'),
  thaw: createControlCommand('thaw', 'thaw cloud', 'lets it answer again'),
  set: createControlCommand(
    'set',
    'set "Kitchen lamp" status=on brightness.percentage=40',
    'changes its state, as if operated by hand',
  ),
  move: createControlCommand(
    'move',
    'move "Sofa lamp" address=127.0.20.99',
    'gives it another address, as a router may',
  ),
  fault: {
    usage: [
      'fault cloud "GET /settings" status=500 delay=2000 times=1',
      'makes it answer with an error, or with a web page: page="Back soon"',
    ],
    async run(name = '', what = '', ...fields) {
      // "what" comes last, so that a field of the same name can't replace it. It stays in the body
      // because it can contain spaces and slashes, as in "GET /settings".
      await callHome('POST', `/things/${encodeURIComponent(name)}/fault`, { ...parseFields(fields), what });
    },
  },
  deafen: createControlCommand(
    'deafen',
    'deafen cloud port=4600',
    'stops events to the phone at that port, which takes up to 45 seconds to notice; its requests still work',
  ),
  heal: createControlCommand('heal', 'heal cloud', 'removes all its faults'),
};
