import { describe, expect, it } from 'vitest';
import { startHomeWithLamp, startHomeWithUnregisteredLamp } from './testing/homeWithLamp';

describe('a lamp that the user removes', () => {
  it('is deleted from the app and the cloud', async () => {
    const home = startHomeWithLamp();

    home.userRemovesLamp();
    await home.seconds(1);

    expect(home.lampIsIn()).toEqual([]);
    expect(home.cloudLog).toEqual(['deleted']);
  });

  it('causes no request if the cloud doesn’t know it', async () => {
    const home = startHomeWithUnregisteredLamp();

    home.userRemovesLamp();
    await home.seconds(1);

    expect(home.lampIsIn()).toEqual([]);
    expect(home.cloudLog).toEqual([]);
  });
});

describe('a lamp that the user removes while the cloud is down', () => {
  it('is deleted from the app at once', async () => {
    const home = startHomeWithLamp();
    home.cloudGoesDown();

    home.userRemovesLamp();
    await home.seconds(1);

    expect(home.lampIsIn()).toEqual(['cloud']);
  });

  it('is deleted from the cloud later, because the app tries again and again', async () => {
    const home = startHomeWithLamp();
    home.cloudGoesDown();

    home.userRemovesLamp();
    await home.seconds(10); // the app's pause before its second attempt
    expect(home.cloudLog).toEqual(['deletion failed', 'deletion failed']);

    home.cloudComesBack();
    await home.seconds(60); // enough for the third attempt, and for a fourth, which must not follow
    expect(home.cloudLog).toEqual(['deletion failed', 'deletion failed', 'deleted']);
  });

  it('stays in the cloud if another phone sets it up again before the next attempt', async () => {
    const home = startHomeWithLamp();
    home.cloudGoesDown();
    home.userRemovesLamp();
    await home.seconds(1);

    home.otherPhoneSetsUpLamp();
    home.cloudComesBack();
    await home.seconds(60);

    expect(home.lampIsIn()).toEqual(['app', 'cloud']);
  });

  it('stays in the cloud even if the other phone has only begun to set it up', async () => {
    const home = startHomeWithLamp();
    home.cloudGoesDown();
    home.userRemovesLamp();
    await home.seconds(1);

    home.otherPhoneBeginsToSetUpLamp();
    home.cloudComesBack();
    await home.seconds(60);

    expect(home.lampIsIn()).toEqual(['app', 'cloud']);
  });
});

it('the log says that a deletion has failed, but not what the cloud responded, which may be secret', async () => {
  const home = startHomeWithLamp();
  home.cloudFailsWith({ status: 500, body: { token: 'secret' } });

  home.userRemovesLamp();
  await home.seconds(1);

  expect(home.warnings).toEqual([
    'removeDeviceSaga: error deleting device from cloud: Request failed with status code 500',
  ]);
});
