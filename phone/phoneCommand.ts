import { argv, env } from 'node:process';

/** The command line of a running phone: the first one of "npm start", or that at PHONE_URL. */
const phone = env.PHONE_URL ?? 'http://127.0.0.1:4600';

interface PhoneCommand {
  usage: [example: string, meaning: string];
  /** What the phone is told, under the command's own word. */
  read(args: string[]): unknown;
}

const SETTINGS: Record<string, boolean | null> = { null: null, true: true, false: false };
const readSetting = (text: string) => (Object.hasOwn(SETTINGS, text) ? SETTINGS[text] : text);
const readName = ([name]: string[]) => name;

const commands: Record<string, PhoneCommand> = {
  network: {
    usage: [
      'network type=wifi wifiName=Garden',
      "another network; type=cellular for mobile data, type=none for none, hasBluetooth=false, returnsHome=false to stay in a new device's Wi-Fi",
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
      'hold a QR code before the camera until it is read',
    ],
    read: ([value, type]) => ({ value, type }),
  },
  install: { usage: ['install com.amazon.dee.app', 'another app comes onto the phone'], read: readName },
  remove: { usage: ['remove com.amazon.dee.app', 'and leaves it'], read: readName },
};

async function tell(word: string, input: unknown): Promise<void> {
  const reach = (path: string, options?: RequestInit) =>
    fetch(new URL(path, phone), options).catch(() => {
      throw new Error(`No phone answers at ${phone}. Start one with "npm start".`);
    });
  const token = await (await reach('/phone/token')).text();
  const headers = { Authorization: `Bearer ${token}` };
  const answer = await reach(`/phone/${word}`, {
    method: 'POST',
    headers,
    body: JSON.stringify(input ?? null),
  });
  const text = await answer.text();
  if (!answer.ok) throw new Error(text);
  console.log(text);
}

const [word = '', ...args] = argv.slice(2);
const command = Object.hasOwn(commands, word) ? commands[word] : undefined;
if (command)
  await tell(word, command.read(args)).catch((error: Error) => {
    console.error(error.message);
    process.exitCode = 1;
  });
else {
  console.log('Lends a hand to the phone that "npm start" brings up.\n');
  for (const { usage } of Object.values(commands))
    console.log(`  npm run phone -- ${usage[0]}\n      ${usage[1]}`);
  console.log('\nPHONE_URL names the address of another phone.');
}
