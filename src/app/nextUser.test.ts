import { beforeEach, expect, it, vi } from 'vitest';
import { accountActions } from '#/core/account/accountSlice';
import { passTime, SECOND, untilDone } from './testing/virtualHome/virtualTime';
import { alice, cloud, startSharedHome } from './testing/virtualHome/virtualUsers';

// Another user logs in on Alice's phone, while a message between the phone and the cloud is still on its way.
beforeEach(() => startSharedHome());

// Once a change is saved, a phone also sends it to the user's other phones.
it('a change is not sent to the phones of another user who logs in before it is saved', async () => {
  const sentToPhones = vi.spyOn(cloud, 'receive').mockImplementation(() => {});
  await untilDone(alice.removeAutomation('Automation 2'));
  expect(sentToPhones).toHaveBeenCalled(); // for comparison, without another login

  alice.removeAutomation('Automation 1').catch(() => {});
  const save = await alice.holdNext('save');
  sentToPhones.mockClear();
  alice.logOut();
  const { setAccountToken, updateProfile } = accountActions;
  alice.dispatch(setAccountToken('token of another user'), updateProfile({ smoId: 'id of another user' }));
  await save.arrive();
  await passTime(10 * SECOND);

  expect(sentToPhones).not.toHaveBeenCalled();
});

it('the login screen stays open if the previous user’s home arrives during the next login', async () => {
  void alice.readHome();
  const previousHome = await alice.holdNext('response with the home');
  alice.logOut();

  // The home of the next user doesn't arrive during this test. Until then, the login isn't finished.
  const { setLoading, setAccountToken } = accountActions;
  alice.dispatch(setLoading(true), setAccountToken('token of another user'));
  await previousHome.arrive();
  await passTime(SECOND);

  expect(alice.getState().account.isLoading).toBe(true);
});
