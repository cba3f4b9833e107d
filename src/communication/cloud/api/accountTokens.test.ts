import { describe, expect, it } from 'vitest';
import { everyRequestToDevice } from './testing/everyRequest';
import { startPhoneWithCloud } from './testing/startCloudApi';

// Each request to the cloud contains a user's token, which says whose home it is for. Here, Kim's token is "kim", and
// Robin's is "robin".

describe('when Robin logs in, requests to a lamp that is already connected contain', () => {
  it('Kim’s token if Kim was logged in before, because the lamp is in Kim’s home', async () => {
    const phone = startPhoneWithCloud();
    phone.logIn('kim');
    const lamp = phone.connectToLamp();

    phone.logIn('robin');

    for (const [name, send] of Object.entries(everyRequestToDevice)) {
      await send(lamp);
      expect(phone.sentToken(), name).toBe('Bearer kim');
    }
  });

  it('Robin’s token if nobody was logged in before, because the lamp is in Robin’s home', async () => {
    const phone = startPhoneWithCloud();
    const lamp = phone.connectToLamp();

    phone.logIn('robin');

    for (const [name, send] of Object.entries(everyRequestToDevice)) {
      await send(lamp);
      expect(phone.sentToken(), name).toBe('Bearer robin');
    }
  });
});

// A screen from before the login may still send a change. It must not reach Robin's home.
describe('when Robin logs in, a late change on a screen that is already open contains', () => {
  it('Kim’s token if Kim was logged in before', async () => {
    const phone = startPhoneWithCloud();
    phone.logIn('kim');
    const screen = phone.openScreen();

    phone.logIn('robin');
    await screen.updateDevice('lamp', { name: 'Reading lamp' });

    expect(phone.sentToken()).toBe('Bearer kim');
  });

  it('an empty token if nobody was logged in before', async () => {
    const phone = startPhoneWithCloud();
    const screen = phone.openScreen();

    phone.logIn('robin');
    await screen.updateDevice('lamp', { name: 'Reading lamp' });

    expect(phone.sentToken()).toBe('Bearer ');
  });
});

// A login ends with requests for the settings and the profile. The app stores the new token only after them.
describe('during Robin’s login, while Kim’s token is still stored,', () => {
  it('the settings and the profile are requested with Robin’s token', async () => {
    const phone = startPhoneWithCloud();
    phone.logIn('kim');
    const screen = phone.openScreen();

    await screen.getSettingsFromCloud('robin');
    expect(phone.sentToken()).toBe('Bearer robin');

    await screen.profileGet('robin');
    expect(phone.sentToken()).toBe('Bearer robin');
  });
});

describe('during Robin’s login, if Robin gets an empty token while Kim’s is still stored,', () => {
  it('the settings are requested with the empty token, so that Robin can’t get Kim’s settings', async () => {
    const phone = startPhoneWithCloud();
    phone.logIn('kim');

    await phone.openScreen().getSettingsFromCloud('');

    expect(phone.sentToken()).toBe('Bearer ');
  });

  // This does no harm: the login has already ended, because the cloud refuses to send settings for an empty token.
  it('the profile is requested with Kim’s token', async () => {
    const phone = startPhoneWithCloud();
    phone.logIn('kim');

    await phone.openScreen().profileGet('');

    expect(phone.sentToken()).toBe('Bearer kim');
  });
});

it('after a login, the profile is requested with the stored token', async () => {
  const phone = startPhoneWithCloud();
  phone.logIn('kim');

  await phone.openScreen().profileGet();

  expect(phone.sentToken()).toBe('Bearer kim');
});

it('requests that need no login contain no token, even if Kim is logged in', async () => {
  const phone = startPhoneWithCloud();
  phone.logIn('kim');
  const screen = phone.openScreen();

  await screen.profileLogin({ email: 'robin@tovra.example', password: 'password' });
  expect(phone.sentToken()).toBeUndefined();

  await screen.getTermsOfUse();
  expect(phone.sentToken()).toBeUndefined();

  await screen.profileRequestPasswordReset('robin@tovra.example');
  expect(phone.sentToken()).toBeUndefined();
  expect(phone.requests).toHaveLength(3);
});
