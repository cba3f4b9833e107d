import { describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openAppWithApi } from './testing/openAppWithApi';

it('the requests of a screen contain the token of the user who has logged in', async () => {
  const app = openAppWithApi({ token: 'kims-token' });

  expect(await app.screenRequestsProfile()).toEqual({ firstName: 'Kim' });

  expect(app.tokensOfProfileRequests()).toEqual(['kims-token']);
});

describe('a user whose token the cloud refuses', () => {
  const alert = page.getByText('Please login again');

  it('sees one alert, even if a screen has sent several requests', async () => {
    const app = openAppWithApi({ token: 'revoked-token' });
    app.cloudRefusesToken();

    await Promise.all([app.screenRequestsProfile(), app.screenRequestsEffects()]);

    await expect.element(alert).toBeVisible();
    expect(app.countAlerts()).toBe(1);
  });

  it('sees the alert even if the app has only saved a change in the background', async () => {
    const app = openAppWithApi({ token: 'revoked-token' });
    app.cloudRefusesToken();

    app.appSavesChange();

    await expect.element(alert).toBeVisible();
  });

  it('sees no further error on the screen, which gets an empty result', async () => {
    const app = openAppWithApi({ token: 'revoked-token' });
    app.cloudRefusesToken();

    expect(await app.screenRequestsProfile()).toBeUndefined();

    await expect.element(alert).toBeVisible();
  });

  it('is logged out when they confirm the alert', async () => {
    const app = openAppWithApi({ token: 'revoked-token' });
    app.cloudRefusesToken();
    await app.screenRequestsProfile();
    await expect.element(alert).toBeVisible();
    expect(app.countLogouts()).toBe(0);

    await userEvent.click(page.getByRole('button', { name: 'OK', exact: true }));

    await expect.poll(() => app.countLogouts()).toBe(1);
  });
});
