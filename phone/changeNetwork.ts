import { argv } from 'node:process';

/**
 * Changes the network of a running phone:
 * `npx tsx phone/changeNetwork.ts http://127.0.0.1:8080 type=wifi isConnected=true wifiName=Garden`
 * "hasBluetooth=false" switches its Bluetooth off; with "returnsHome=false" it stays in a new device's Wi-Fi.
 */
const [phone, ...changes] = argv.slice(2);

function readValue(text: string): string | boolean | null {
  return text === 'null' ? null : text === 'true' || (text === 'false' ? false : text);
}

if (!phone) {
  console.error('Name the address of a phone and what is to change, such as type=none');
  process.exitCode = 1;
} else {
  const change = Object.fromEntries(
    changes.map((entry) => {
      const [name = '', ...value] = entry.split('=');
      return [name, readValue(value.join('='))];
    }),
  );
  const token = await (await fetch(new URL('/phone/token', phone))).text();
  const answer = await fetch(new URL('/phone/network', phone), {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(change),
  });
  console.log(await answer.text());
  if (!answer.ok) process.exitCode = 1;
}
