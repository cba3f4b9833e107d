import type { Page } from 'playwright-core';

/** From the first page of the intro to the tabs. */
export async function logIn(page: Page, { email, password }: { email: string; password: string }) {
  const link = page.getByText('Log in', { exact: true });
  while (!(await link.isVisible())) {
    await page.getByRole('button', { name: 'Next' }).click();
    await page.waitForTimeout(300); // the pages slide
  }
  await link.click();
  await page.getByPlaceholder(/e-?mail/i).fill(email);
  await page.getByPlaceholder(/password/i).fill(password);
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
}
