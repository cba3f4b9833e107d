import type { Page } from 'playwright-core';
import { untilLoginIsKept } from './appUnderTest.ts';

/** Through the intro to its last page, where the ways into an account are. */
export async function openLastIntroPage(page: Page) {
  const next = page.getByRole('button', { name: 'Next' });
  const signUp = page.getByRole('button', { name: 'Sign up' });
  await next.or(signUp).waitFor();
  while (!(await signUp.isVisible())) await next.click();
}

interface Account {
  email: string;
  password: string;
}

/** From anywhere in the intro into the account; what a link has asked for opens over the tabs at once. */
export async function enterAccount(page: Page, { email, password }: Account) {
  await openLastIntroPage(page);
  await page.getByText('Log in', { exact: true }).click();
  await page.getByPlaceholder('E-mail address').fill(email);
  await page.getByPlaceholder('Password').fill(password);
  await page.keyboard.press('Enter');
}

/** The same, until the tabs are there, also for the next start. */
export async function logIn(page: Page, account: Account) {
  await enterAccount(page, account);
  await page.getByRole('tab', { name: 'Settings' }).waitFor();
  await untilLoginIsKept(page);
}
