import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { AppForm } from '#/ui/forms/AppForm';
import { useFormContext } from '#/ui/forms/formContext';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { DayOfWeek } from './DayOfWeek';

function Week() {
  const [isAllSelected, setIsAllSelected] = useState(false);
  const { values } = useFormContext();
  return (
    <>
      <DayOfWeek name="days" isAllSelected={isAllSelected} setIsAllSelected={setIsAllSelected} />
      <output>{JSON.stringify(values.days)}</output>
    </>
  );
}

test('the switch for every day and the seven buttons follow each other', async () => {
  renderInKit(
    <AppForm initialValues={{ days: [2] }} onSubmit={() => {}}>
      <Week />
    </AppForm>,
  );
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
