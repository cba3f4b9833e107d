/*
 * Serves the mailbox page and the pages behind the links in mails as HTML. The mailbox builds each
 * link from `LINKS` and the mail's id, and the routes below take that id back out of the path.
 * Each link route first asks `findUsableMail` for the mail and its account, and answers with the
 * `expired` page if it gets null. Changes to the stored objects run inside `cloud.data.change`.
 */
import { z } from 'zod';
import type { Request, Route } from '../../server/httpRouter.ts';
import type { Cloud } from '../cloud.ts';
import type { Account, Mail } from '../cloudData.ts';
import { html, page } from '../pages/page.ts';
import { parseBody } from '../parseBody.ts';
import { changePassword, Password } from './accounts.ts';
import { findUsableMail } from './mails.ts';

/**
 * Both the links in the mailbox and the route paths come from here, so they can't drift apart. A
 * new mail kind does not compile until it has a path.
 */
const LINKS: Record<Mail['kind'], string> = {
  confirmation: '/auth/confirm',
  passwordReset: '/auth/reset',
};

/**
 * The mailbox looks up `TEXTS[language][kind]`, so each language needs an entry named after every
 * mail kind. The 8 in `newPassword` repeats the minimum of `Password` and the form's `minlength`;
 * change all three together.
 */
const TEXTS = {
  en: {
    confirmation: {
      subject: 'Please confirm your e-mail address',
      text: 'Welcome to Tovra Home. One more step and your account is ready.',
      link: 'Confirm address',
    },
    passwordReset: {
      subject: 'Choose a new password',
      text: 'You asked for a new password. If that was not you, simply ignore this mail.',
      link: 'Choose a new password',
    },
    confirmed: 'Your address is confirmed',
    backToApp: 'You can go back to the app now.',
    newPassword: 'New password, at least 8 characters',
    tooShort: 'That was too short.',
    save: 'Save',
    changed: 'Your new password is set',
    logIn: 'Log in with it in the app. All your phones have been logged out.',
    expired: 'This link can no longer be used',
    askAgain: 'Ask for a new mail in the app.',
  },
  de: {
    confirmation: {
      subject: 'Bitte bestätige deine E-Mail-Adresse',
      text: 'Willkommen bei Tovra Home. Noch ein Schritt, dann ist dein Konto bereit.',
      link: 'Adresse bestätigen',
    },
    passwordReset: {
      subject: 'Wähle ein neues Passwort',
      text: 'Du hast ein neues Passwort angefordert. Wenn du das nicht warst, ignoriere diese Mail einfach.',
      link: 'Neues Passwort wählen',
    },
    confirmed: 'Deine Adresse ist bestätigt',
    backToApp: 'Du kannst jetzt zur App zurückkehren.',
    newPassword: 'Neues Passwort, mindestens 8 Zeichen',
    tooShort: 'Das war zu kurz.',
    save: 'Speichern',
    changed: 'Dein neues Passwort gilt',
    logIn: 'Melde dich damit in der App an. Alle deine Telefone wurden abgemeldet.',
    expired: 'Dieser Link gilt nicht mehr',
    askAgain: 'Fordere in der App eine neue Mail an.',
  },
};

/**
 * Only the start counts: "de-AT" gives German, while "en-US,de;q=0.5" and a missing value give
 * English.
 */
const languageOf = (locale?: string) => (locale?.startsWith('de') ? 'de' : 'en');

/** Returns the page for unusable links. Their account may be unknown, so the browser determines the language. */
function expired(headers: Request['headers']) {
  const language = languageOf(headers['accept-language']);
  const texts = TEXTS[language];
  return page({ title: texts.expired, language, status: 410, body: html`<p>${texts.askAgain}</p>` });
}

/**
 * With a `problem`, the same form comes back with status 400. It has no `action`, so the browser
 * posts to the address it loaded, which still holds the mail's id.
 */
function resetForm(account: Account, problem = '') {
  const language = languageOf(account.locale);
  const texts = TEXTS[language];
  return page({
    title: texts.passwordReset.subject,
    status: problem ? 400 : 200,
    language,
    body: html`<form method="post">
  <p>${problem}</p>
  <label>${texts.newPassword}
    <input type="password" name="password" autocomplete="new-password" minlength="8" required autofocus></label>
  <button>${texts.save}</button>
</form>`,
  });
}

/** The mailbox page, which shows the mails of all accounts, and the pages that the links in mails open. */
export const mailRoutes: readonly Route<Cloud>[] = [
  {
    method: 'GET',
    path: '/mailbox',
    handle(_request, { data, url }) {
      const { accounts, mails } = data.value;
      const letters = mails.map(({ id, accountId, kind, to, sentAt }) => {
        // A mail whose account isn't found still gets a text, in English.
        const { subject, text, link } =
          TEXTS[languageOf(accounts.find((account) => account.id === accountId)?.locale)][kind];
        return html`<article>
  <small>${to} · ${new Date(sentAt).toLocaleString('en-GB')}</small>
  <h2>${subject}</h2>
  <p>${text}</p>
  <p><a href="${url}${LINKS[kind]}/${id}">${link}</a></p>
</article>`;
      });
      const body = letters.length > 0 ? html`${letters}` : html`<p>No mail yet.</p>`;
      return page({ title: 'Mailbox', refresh: 5, body });
    },
  },
  {
    method: 'GET',
    path: `${LINKS.confirmation}/:id`,
    handle({ params, headers }, cloud) {
      const found = findUsableMail(cloud, params.id!, 'confirmation');
      if (!found) return expired(headers);
      const { account } = found;
      // The mail is not marked as used, so opening the link again within its lifetime shows the
      // same page.
      cloud.data.change(() => {
        account.isConfirmedEmail = true;
      });
      // Sent after the change, so an app that reacts by asking for the account finds it confirmed.
      cloud.io.to(account.smoId).emit('emailApproved');
      const language = languageOf(account.locale);
      const { confirmed, backToApp } = TEXTS[language];
      return page({ title: confirmed, language, body: html`<p>${backToApp}</p>` });
    },
  },
  {
    method: 'GET',
    path: `${LINKS.passwordReset}/:id`,
    handle({ params, headers }, cloud) {
      const found = findUsableMail(cloud, params.id!, 'passwordReset');
      // Showing the form does not use up the link; only an accepted new password does.
      return found ? resetForm(found.account) : expired(headers);
    },
  },
  {
    method: 'POST',
    path: `${LINKS.passwordReset}/:id`,
    acceptsForm: true,
    async handle({ params, headers, body }, cloud) {
      // Checked again, because the link may have expired or been used since the form was loaded.
      const found = findUsableMail(cloud, params.id!, 'passwordReset');
      if (!found) return expired(headers);
      const { mail, account } = found;
      const language = languageOf(account.locale);
      const texts = TEXTS[language];
      // Accepts a string of any length here, so that "abc" gets the form back with a message and
      // the link stays usable.
      const { password } = parseBody(z.object({ password: z.string() }), body);
      if (!Password.safeParse(password).success) return resetForm(account, texts.tooShort);
      // Runs before the first `await`, so a second submit that arrives during the hashing finds
      // the mail used.
      cloud.data.change(() => {
        mail.isUsed = true;
      });
      await changePassword(cloud, account, password);
      return page({ title: texts.changed, language, body: html`<p>${texts.logIn}</p>` });
    },
  },
];
