import { useState } from 'react';
import { beforeEach, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DayOfWeek } from './DayOfWeek';

const everyDay = page.getByRole('switch', { name: 'Every day' });
const monday = page.getByRole('button', { name: 'Monday' });
const chosenDays = page.getByRole('status');

beforeEach(() => renderInKit(<OnlyTuesday />));

it('adds the missing days when "every day" is switched on', async () => {
  await userEvent.click(everyDay);

  await expect.element(chosenDays).toHaveTextContent('[2,1,3,4,5,6,7]');
});

it('removes all days when "every day" is switched off', async () => {
  await userEvent.click(everyDay);
  await userEvent.click(everyDay);

  await expect.element(chosenDays).toHaveTextContent('[]');
});

it('shows "every day" as on only while all days are chosen', async () => {
  await userEvent.click(everyDay);
  await expect.element(everyDay).toBeChecked();

  await userEvent.click(monday);
  await expect.element(everyDay).not.toBeChecked();

  await userEvent.click(monday);
  await expect.element(everyDay).toBeChecked();
});

function OnlyTuesday() {
  const [days, setDays] = useState([2]);
  return (
    <>
      <DayOfWeek days={days} onChange={setDays} />
      <output>{JSON.stringify(days)}</output>
    </>
  );
}
