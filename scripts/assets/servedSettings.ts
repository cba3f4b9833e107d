import { readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';

const settings = readFileSync(new URL('../../app.env', import.meta.url), 'utf8');

/** The build settings, with placeholders that the cloud replaces with its own address. */
export const servedSettings = parseEnv(
  settings.replace(/http:\/\/127\.0\.0\.1:\d+/g, '{{cloud}}').replaceAll('127.0.0.1', '{{host}}'),
);
