import { readFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { startPhone } from './startPhone.ts';

/**
 * Runs one phone as a separate process: `npx tsx phone/main.ts --folder .data/phone --port 8080`.
 * `--trust .data/home/cloud.pem` lets it load files from the simulated cloud over TLS.
 */
const { values } = parseArgs({
  options: {
    folder: { type: 'string', default: '.data/phone' },
    app: { type: 'string', default: 'dist' },
    port: { type: 'string', default: '0' },
    address: { type: 'string' },
    home: { type: 'string' },
    trust: { type: 'string' },
  },
});

try {
  const { app: appFolder, port, trust, ...options } = values;
  const phone = await startPhone({
    ...options,
    appFolder,
    port: Number(port),
    trusted: trust && readFileSync(trust, 'utf8'),
  });
  console.log(phone.url);
  for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => phone.close());
} catch (error) {
  console.error((error as Error).message);
  process.exitCode = 1;
}
