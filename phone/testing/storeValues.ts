import { join } from 'node:path';
import { openIncoming } from '../durableFiles.ts';
import { openKeyValueFiles } from '../keyValueFiles.ts';
import { createLongValue } from './createLongValue.ts';

/*
 * A program that stores one long value after the other in the given folder, until it is killed. It prints the number of
 * each value that is safely stored.
 */

const folder = process.argv[2]!;
const incoming = await openIncoming(join(folder, 'incoming'));
const files = await openKeyValueFiles(join(folder, 'storage'), incoming);
for (let number = 1; ; number++) {
  await files.set('app', 'state', createLongValue(number));
  console.log(number);
}
