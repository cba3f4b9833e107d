import { expect, it } from 'vitest';
import { getHomeCommand } from './getHomeCommand.ts';

// npm start prints the command with which users control the home.
it.each([
  ['is just "npm run home" for the default folder', { folder: '.data/home', command: 'npm run home' }],
  ['names any other folder', { folder: '/tmp/home', command: 'HOME_FOLDER=/tmp/home npm run home' }],
  [
    'quotes a folder with special characters, so that the shell leaves them unchanged',
    { folder: '/tmp/my $HOME', command: "HOME_FOLDER='/tmp/my $HOME' npm run home" },
  ],
  [
    "writes an apostrophe as '\\'', because the folder is in quotes",
    { folder: "/tmp/Kim's/home", command: String.raw`HOME_FOLDER='/tmp/Kim'\''s/home' npm run home` },
  ],
])('the command %s', (_what, { folder, command }) => {
  expect(getHomeCommand(folder)).toBe(command);
});
