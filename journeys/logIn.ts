import type { OpenPhone } from './testedApp.ts';

/** More than the intro has pages, because a click may come while a page still slides in. */
const MAX_CLICKS = 20;

/** Goes through the intro to its last page, from which users can sign up and log in. */
export async function openLastIntroPage({ button }: OpenPhone) {
  const next = button('Next');
  const signUp = button('Sign up');
  await next.or(signUp).waitFor();
  for (let clicks = 0; !(await signUp.isVisible()); clicks++) {
    if (clicks === MAX_CLICKS) throw new Error('"Next" never led to the page with "Sign up"');
    await next.click();
  }
}

interface Account {
  email: string;
  password: string;
}

/** Logs in from any page of the intro. Doesn't wait for the tabs, because a link may open a screen that covers them. */
export async function enterAccount(phone: OpenPhone, { email, password }: Account) {
  const { page } = phone;
  await openLastIntroPage(phone);
  await page.getByText('Log in', { exact: true }).click();
  await page.getByPlaceholder('E-mail address').fill(email);
  await page.getByPlaceholder('Password').fill(password);
  await page.keyboard.press('Enter');
}

/** Logs in, and waits until the tabs are there and the login is stored for the next start. */
export async function logIn(phone: OpenPhone, account: Account) {
  await enterAccount(phone, account);
  await phone.tab('Settings').waitFor();
  await phone.untilLoginIsStored();
}
