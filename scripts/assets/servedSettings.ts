import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';

const settings = readFileSync(new URL('../../app.env', import.meta.url), 'utf8');

/** Those of the build, but the cloud puts its own address in place of these, wherever it runs. */
export const servedSettings = parseEnv(
  settings.replace(/http:\/\/127\.0\.0\.1:\d+/g, '{{cloud}}').replaceAll('127.0.0.1', '{{host}}'),
);
