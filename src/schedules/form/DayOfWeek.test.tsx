import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DayOfWeek } from './DayOfWeek';

function Week() {
  const [days, setDays] = useState([2]);
  return (
    <>
      <DayOfWeek days={days} onChange={setDays} />
      <output>{JSON.stringify(days)}</output>
    </>
  );
}

test('the switch for every day and the seven day buttons stay in sync', async () => {
  renderInKit(<Week />);
  const everyDay = page.getByRole('switch', { name: 'Every day' });
  const days = page.getByRole('status');
  await userEvent.click(everyDay);
  await expect.element(days).toHaveTextContent('[2,1,3,4,5,6,7]');
  await userEvent.click(page.getByRole('button', { name: 'Monday' }));
  await expect.element(everyDay).not.toBeChecked();
  await userEvent.click(page.getByRole('button', { name: 'Monday' }));
  await expect.element(everyDay).toBeChecked();
  await userEvent.click(everyDay);
  await expect.element(days).toHaveTextContent('[]');
});
