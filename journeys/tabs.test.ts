import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

/** Waits until the tab with this name is open. */
async function untilOpen({ page }: OpenPhone, tab: string) {
  await page.getByRole('tab', { name: tab, selected: true }).waitFor();
}

it('the tabs are shown after a reload, even if another screen covered them', async ({ phone }) => {
  await phone.tab('Settings').click();
  await phone.text('About Tovra').click();
  await phone.tab('Settings').waitFor({ state: 'hidden' });

  await phone.page.reload(); // the app doesn't open the other screen again

  await phone.tab('Settings').waitFor();
});

it('the same tab is open after a reload', async ({ phone }) => {
  await phone.tab('Groups').click();
  await phone.button('Evening light').waitFor();
  await untilOpen(phone, 'Groups');

  await phone.page.reload();

  await untilOpen(phone, 'Groups');
  await phone.tab('Devices').click();
  await phone.button('Sofa lamp').waitFor();
});

it('the tabs also open with a long press', async ({ phone }) => {
  const LONG = 600;
  for (const tab of ['Settings', 'Home', 'Groups', 'Devices']) {
    await phone.tab(tab).click({ delay: LONG });
    await untilOpen(phone, tab);
  }
});
