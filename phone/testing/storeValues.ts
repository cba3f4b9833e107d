import { join } from 'node:path';
import { openIncoming } from '../durableFiles.ts';
import { openKeyValueFiles } from '../keyValueFiles.ts';

/*
 * A program that stores one value after the other in the given folder, until it is killed: "1 1 1 …", "2 2 2 …" and
 * so on. They are so long that it can be killed while it writes. It prints the number of each value that is safely
 * stored.
 */

const folder = process.argv[2]!;
const incoming = await openIncoming(join(folder, 'incoming'));
const files = await openKeyValueFiles(join(folder, 'storage'), incoming);
for (let number = 1; ; number++) {
  await files.set('app', 'state', Buffer.alloc(20_000_000, `${number} `));
  console.log(number);
}
