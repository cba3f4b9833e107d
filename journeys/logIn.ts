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

/** Fills in and submits the login form, from any page of the intro. Doesn't wait for the response. */
export async function logIn(phone: OpenPhone, { email, password }: { email: string; password: string }) {
  const { page } = phone;
  await openLastIntroPage(phone);
  await phone.press('Log in');
  await page.getByPlaceholder('E-mail address').fill(email);
  await page.getByPlaceholder('Password').fill(password);
  await page.keyboard.press('Enter');
}
