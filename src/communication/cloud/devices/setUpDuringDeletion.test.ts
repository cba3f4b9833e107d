import { describe, expect, it } from 'vitest';
import { startHomeWithLamp } from './testing/homeWithLamp';

// A setup registers a lamp with the cloud, always under the same id. So if the user removes a lamp and sets it up again
// at once, a late deletion would delete the new registration.

describe('a lamp that is set up again while the cloud is still deleting it', () => {
  it('is registered after the deletion', async () => {
    const home = startHomeWithLamp();
    home.cloudNeedsForDeletion({ seconds: 5 });

    home.userRemovesLamp();
    home.userSetsUpLamp({ token: 'second-token' });
    await home.seconds(6);

    expect(home.cloudLog).toEqual(['deleted', 'registered with second-token']);
  });

  it('stays in the app after the deletion, with its new token', async () => {
    const home = startHomeWithLamp();
    home.cloudNeedsForDeletion({ seconds: 5 });

    home.userRemovesLamp();
    home.userSetsUpLamp({ token: 'second-token' });
    await home.seconds(6);

    expect(home.storedLamp()).toEqual({ token: 'second-token', cloudId: 'cloud-lamp' });
  });

  it('is registered with its latest token if the user sets it up twice', async () => {
    const home = startHomeWithLamp();
    home.cloudNeedsForDeletion({ seconds: 5 });

    home.userRemovesLamp();
    home.userSetsUpLamp({ token: 'second-token' });
    home.userSetsUpLamp({ token: 'third-token' });
    await home.seconds(6);

    // Both setups register the lamp when the deletion has ended. By then, "second-token" is outdated.
    expect(home.cloudLog).toEqual(['deleted', 'registered with third-token', 'registered with third-token']);
  });

  it('is registered within a minute if the cloud does not answer the deletion', async () => {
    const home = startHomeWithLamp();
    home.cloudDoesNotAnswerDeletions();

    home.userRemovesLamp();
    home.userSetsUpLamp({ token: 'second-token' });
    await home.seconds(60);

    expect(home.cloudLog).toEqual(['deletion not answered', 'registered with second-token']);
  });
});

it('a failed deletion is not repeated after the lamp has been set up again', async () => {
  const home = startHomeWithLamp();
  home.cloudGoesDown();
  home.userRemovesLamp();
  await home.seconds(1);

  home.cloudComesBack();
  home.userSetsUpLamp({ token: 'second-token' });
  await home.seconds(60);

  expect(home.cloudLog).toEqual(['deletion failed', 'registered with second-token']);
  expect(home.lampIsIn()).toEqual(['app', 'cloud']);
});

it('a failed deletion is not repeated while the cloud is registering the lamp again', async () => {
  const home = startHomeWithLamp();
  home.cloudGoesDown();
  home.userRemovesLamp();
  await home.seconds(1);

  home.cloudComesBack();
  home.cloudNeedsForRegistration({ seconds: 20 }); // the app would repeat the deletion after ten
  home.userBeginsToSetUpLamp({ token: 'second-token' });
  await home.seconds(60);

  expect(home.cloudLog).toEqual(['deletion failed', 'registered with second-token']);
});

it('a lamp is deleted from the cloud if the user cancels its setup during the registration', async () => {
  const home = startHomeWithLamp();

  home.userSetsUpLamp({ token: 'second-token' });
  home.userCancelsSetup();
  await home.seconds(1);

  expect(home.cloudLog).toEqual(['registered with second-token', 'deleted']);
});
