import { controlCommands } from './commands/control.ts';
import { firmwareCommands } from './commands/firmware.ts';
import type { HomeCommand } from './commands/HomeCommand.ts';
import { householdCommands } from './commands/household.ts';
import { setUpCommands } from './commands/setUp.ts';

/** The commands of "npm run home", which control a running home. To add a command, put it into one of these tables. */
const commands: Record<string, HomeCommand> = {
  ...householdCommands,
  ...controlCommands,
  ...firmwareCommands,
  ...setUpCommands,
};

function printUsage() {
  console.log('Controls the simulated home that "npm start" runs.\n');
  for (const { usage } of Object.values(commands)) {
    const [example, meaning] = usage;
    console.log(`  npm run home -- ${example}\n      ${meaning}`);
  }
  console.log(
    '\nMost commands take "cloud" or any device\'s name or id. For a home in another folder, set HOME_FOLDER.',
  );
}

const [word = '', ...args] = process.argv.slice(2);
const command = Object.hasOwn(commands, word) ? commands[word] : undefined;
if (!command) {
  printUsage();
  if (word && !word.endsWith('help')) {
    console.error(`\nThere is no command "${word}".`);
    process.exitCode = 1;
  }
} else
  await command.run(...args).catch((error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
