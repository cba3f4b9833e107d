import type { Page } from 'playwright-core';

/** Through the intro to its last page, where the ways into an account are. */
export async function openLastIntroPage(page: Page) {
  const next = page.getByRole('button', { name: 'Next' });
  const signUp = page.getByRole('button', { name: 'Sign up' });
  await next.or(signUp).waitFor();
  while (!(await signUp.isVisible())) await next.click();
}

/** From anywhere in the intro to the tabs. */
export async function logIn(page: Page, { email, password }: { email: string; password: string }) {
  await openLastIntroPage(page);
  await page.getByText('Log in', { exact: true }).click();
  await page.getByPlaceholder('E-mail address').fill(email);
  await page.getByPlaceholder('Password').fill(password);
  await page.keyboard.press('Enter');
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
}
