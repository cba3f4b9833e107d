import { argv, env } from 'node:process';

/** The address of the phone to control. By default, this is the first phone that "npm start" runs. */
const phone = env.PHONE_URL ?? 'http://127.0.0.1:4600';

interface PhoneCommand {
  usage: [example: string, meaning: string];
  /** Returns the body of the request to `/phone/<command>`. */
  read(args: string[]): unknown;
}

const SETTINGS: Record<string, boolean | null> = { null: null, true: true, false: false };
const readSetting = (text: string) => (Object.hasOwn(SETTINGS, text) ? SETTINGS[text] : text);
const readName = ([name]: string[]) => name;

const commands: Record<string, PhoneCommand> = {
  network: {
    usage: [
      'network type=wifi wifiName=Garden',
      "changes the network; also type=cellular (mobile data), type=none, hasBluetooth=false, returnsHome=false (stays in a new device's Wi-Fi)",
    ],
    read: (args) =>
      Object.fromEntries(
        args.map((entry) => {
          const [name = '', ...value] = entry.split('=');
          return [name, readSetting(value.join('='))];
        }),
      ),
  },
  scan: {
    usage: [
      'scan "https://tovra.example/c/F10001-7K2M"',
      'holds a QR code in front of the camera until it is read',
    ],
    read: ([value, type]) => ({ value, type }),
  },
  install: { usage: ['install com.amazon.dee.app', 'installs another app on the phone'], read: readName },
  remove: { usage: ['remove com.amazon.dee.app', 'removes it again'], read: readName },
};

async function sendCommand(name: string, input: unknown): Promise<void> {
  const request = (path: string, options?: RequestInit) =>
    fetch(new URL(path, phone), options).catch(() => {
      throw new Error(`No phone answers at ${phone}. Start one with "npm start".`);
    });
  const token = await (await request('/phone/token')).text();
  const headers = { Authorization: `Bearer ${token}` };
  const answer = await request(`/phone/${name}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(input ?? null),
  });
  const text = await answer.text();
  if (!answer.ok) throw new Error(text);
  console.log(text);
}

const [commandName = '', ...args] = argv.slice(2);
const command = Object.hasOwn(commands, commandName) ? commands[commandName] : undefined;
if (command)
  await sendCommand(commandName, command.read(args)).catch((error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
else {
  console.log('Controls the phone that "npm start" runs.\n');
  for (const { usage } of Object.values(commands))
    console.log(`  npm run phone -- ${usage[0]}\n      ${usage[1]}`);
  console.log('\nFor another phone, set PHONE_URL to its address.');
  if (commandName && !commandName.endsWith('help')) {
    console.error(`\nThere is no command "${commandName}".`);
    process.exitCode = 1;
  }
}
