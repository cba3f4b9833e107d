import { useState } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DayOfWeek } from './DayOfWeek';

describe('the switch for "every day", while only Tuesday is chosen,', () => {
  const everyDay = page.getByRole('switch', { name: 'Every day' });
  const monday = page.getByRole('button', { name: 'Monday' });
  /** The numbers of the chosen days, with Monday as 1. */
  const chosenDays = page.getByRole('status');

  beforeEach(() => renderInKit(<OnlyTuesday />));

  it('adds the other days', async () => {
    await userEvent.click(everyDay);
    await expect.element(chosenDays).toHaveTextContent('2, 1, 3, 4, 5, 6, 7');
  });

  it('removes all days when it is switched off again', async () => {
    await userEvent.click(everyDay);
    await userEvent.click(everyDay);
    await expect.element(chosenDays).toHaveTextContent('none');
  });

  it('is on only while all days are chosen', async () => {
    await userEvent.click(everyDay);
    await expect.element(everyDay).toBeChecked();

    await userEvent.click(monday);
    await expect.element(everyDay).not.toBeChecked();

    await userEvent.click(monday);
    await expect.element(everyDay).toBeChecked();
  });
});

function OnlyTuesday() {
  const [days, setDays] = useState([2]);
  return (
    <>
      <DayOfWeek days={days} onChange={setDays} />
      <output>{days.join(', ') || 'none'}</output>
    </>
  );
}
