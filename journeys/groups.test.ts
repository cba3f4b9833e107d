import { expect } from 'vitest';
import { it } from './fixtures.ts';
import type { OpenPhone } from './testedApp.ts';

it('a new group appears on the other phone, with a number if its name is already used', async ({
  phones: [phone, otherPhone],
}) => {
  // The demo home already has a group "Evening light".
  await phone.press('Add');
  await phone.press('Create device group');
  await phone.checkbox('Sofa lamp').click();
  await phone.textbox().fill('Evening light');
  await phone.press('Save');

  await otherPhone.tab('Groups').click();
  await otherPhone.button('Evening light 2').waitFor();
});

it('the slider of a group sets all its lamps to the same brightness', async ({ home, openPhone }) => {
  const lampsOfGroup = ['Kitchen lamp', 'Sofa lamp', 'Bedside lamp'];
  home.device('Kitchen lamp').change({ status: 'on', brightness: { percentage: 40 } });
  home.device('Sofa lamp').change({ status: 'on', brightness: { percentage: 50 } });
  home.device('Bedside lamp').change({ status: 'on', brightness: { percentage: 60 } });
  const phone = await openPhone();
  await phone.tab('Groups').click();
  await phone.slider('Evening light').getByText('50%').waitFor(); // the average

  await dragSlider(phone, 'Evening light', '70');

  for (const lamp of lampsOfGroup)
    await expect.poll(() => home.device(lamp).state.brightness).toEqual({ percentage: 70 });
  await phone.slider('Evening light').getByText('70%').waitFor();
});

/** Drags a slider to the right until it has this value. */
async function dragSlider({ page, slider }: OpenPhone, name: string, value: string) {
  await slider(name).hover(); // waits until the slider has stopped moving
  const { x, y, width, height } = (await slider(name).boundingBox())!;
  await page.mouse.down();
  for (let at = x + width * 0.7; (await slider(name).getAttribute('aria-valuenow')) !== value; at++) {
    if (at > x + width) throw new Error(`The slider "${name}" never had the value ${value}`);
    await page.mouse.move(at, y + height / 2);
  }
  await page.mouse.up();
}
