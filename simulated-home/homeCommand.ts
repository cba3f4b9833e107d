import { firmwareCommands } from './commands/firmware.ts';
import type { HomeCommand } from './commands/HomeCommand.ts';
import { householdCommands } from './commands/household.ts';
import { setUpCommands } from './commands/setUp.ts';
import { steering } from './commands/steering.ts';

/** The command line of a running home. A word joins with its table. */
const commands: Record<string, HomeCommand> = {
  ...householdCommands,
  ...steering,
  ...firmwareCommands,
  ...setUpCommands,
};

function printUsage() {
  console.log('Steers the simulated home that "npm start" brings up.\n');
  for (const { usage } of Object.values(commands)) {
    const [example, meaning] = usage;
    console.log(`  npm run home -- ${example}\n      ${meaning}`);
  }
  console.log('\n"cloud" or a device\'s name or id says whom. HOME_FOLDER names the folder of another home.');
}

const [word = '', ...args] = process.argv.slice(2);
const command = Object.hasOwn(commands, word) ? commands[word] : undefined;
if (!command) printUsage();
else
  await command.run(...args).catch((error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
