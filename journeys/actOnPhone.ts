import type { OpenPhone } from './testedApp.ts';

/** Does what a user does with the phone outside the app, like the commands of `npm run phone`. */
async function actOnPhone({ url, token }: OpenPhone, action: string, body: unknown): Promise<void> {
  await fetch(new URL(`/phone/${action}`, url), {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify(body),
  });
}

/** Holds a QR code in front of the phone's camera. */
export const showCode = (phone: OpenPhone, value: string) => actOnPhone(phone, 'scan', { value });

export const installApp = (phone: OpenPhone, packageName: string) =>
  actOnPhone(phone, 'install', packageName);
