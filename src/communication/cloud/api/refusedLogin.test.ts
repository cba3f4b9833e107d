import { describe, expect, it } from 'vitest';
import { startPhoneWithRefusedLogin } from './testing/phoneWithRefusedLogin';

// During its updates, the cloud may refuse valid logins. So the phone checks a refused login every twelve seconds, five
// times in all, before it believes the cloud.

describe('a login that the cloud refuses while the phone saves a change', () => {
  it('is over after a minute', async () => {
    const phone = startPhoneWithRefusedLogin();

    phone.phoneSavesChange();
    await phone.seconds(59);
    expect(phone.isLoginOver()).toBe(false);

    await phone.seconds(1);
    expect(phone.isLoginOver()).toBe(true);
  });

  it('goes on if the cloud accepts it again within that minute', async () => {
    const phone = startPhoneWithRefusedLogin();

    phone.phoneSavesChange();
    await phone.seconds(59);
    phone.cloudAcceptsLogin();
    await phone.seconds(60);

    expect(phone.isLoginOver()).toBe(false);
  });

  it('goes on even if the cloud accepts it only for twelve seconds of that minute', async () => {
    const phone = startPhoneWithRefusedLogin();

    phone.phoneSavesChange();
    await phone.seconds(20);
    phone.cloudAcceptsLogin();
    await phone.seconds(12);
    phone.cloudRefusesLogin();
    await phone.seconds(60);

    expect(phone.isLoginOver()).toBe(false);
  });

  it('is checked again if the cloud refuses it again later', async () => {
    const phone = startPhoneWithRefusedLogin();
    phone.phoneSavesChange();
    phone.cloudAcceptsLogin();
    await phone.seconds(60);

    phone.cloudRefusesLogin();
    phone.phoneSavesChange();
    await phone.seconds(60);

    expect(phone.isLoginOver()).toBe(true);
  });
});
