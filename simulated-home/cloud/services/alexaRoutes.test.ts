import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type CloudCaller, createCaller } from '../../testing/createCaller.ts';
import { type SimulatedHome, startSimulatedHome } from '../../testing/startSimulatedHome.ts';

let home: SimulatedHome;
let demo: CloudCaller;
beforeEach(async () => {
  home = await startSimulatedHome();
  demo = await createCaller(home.cloud).logIn(home.cloud.demoAccount);
});
afterEach(() => home.close());

describe('linking an account with Alexa', () => {
  it('can only be completed by the account that asked for the consent', async () => {
    const completeLink = `GET /alexa/login-with-alexa${await giveConsent()}&environment=Tovra`;
    const stranger = await createCaller(home.cloud).register('alexa@tovra.example');

    expect(await stranger(completeLink)).toMatchObject({ status: 400 });

    expect((await demo(completeLink)).body).toBe('success');
    expect((await demo('GET /alexa/status')).body).toEqual({ accountLink: { status: 'LINKED' } });
  });

  it('can be undone once', async () => {
    await demo(`GET /alexa/login-with-alexa${await giveConsent()}&environment=Tovra`);

    expect((await demo('DELETE /alexa/disabling')).body).toEqual({ success: true });
    expect((await demo('DELETE /alexa/disabling')).body).toHaveProperty('error');
  });
});

/**
 * Opens the consent page as the demo user. Returns the query of its link "Allow", with which the app can complete the
 * link.
 */
async function giveConsent(): Promise<string> {
  const { url } = (await demo('GET /alexa/account-linking-urls')).body as { url: string };
  const consentPage = await (await fetch(url)).text();
  const [, link] = /href="(pmr:[^"]+)">Allow/.exec(consentPage)!;
  return new URL(link!.replaceAll('&amp;', '&')).search;
}
