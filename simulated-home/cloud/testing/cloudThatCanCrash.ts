import { watch } from 'node:fs';
import { startCloud } from '../startCloud.ts';

// A program for `crash.test.ts`, which passes the cloud's options. It sends the cloud's URL. After any message, it
// crashes at the next save.

const options = JSON.parse(process.argv[2]!);
const cloud = await startCloud({ ...options, log() {} });
process.on('message', () => {
  // The first change in the folder is the start of a save.
  watch(options.folder, () => process.kill(process.pid, 'SIGKILL'));
  process.send!('ready to crash');
});
process.send!(cloud.url);
