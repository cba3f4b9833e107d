/*
 * Tests when the terms of use are fetched and how they are shown, with a mocked API but the app's
 * own store, navigation and translations. The store and the language outlive a single test, so the
 * hooks reset both. The tests open and close the screen through `openTerms` and `closeTerms`,
 * which wait for the title to appear or disappear before the next step.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { page } from 'vitest/browser';
import { appActions } from '#/core/appSlice';
import { navigate, navigationRef } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { dispatch } from '#/core/store/storeAccess';
import { i18n } from '#/i18n/i18n';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { TestScreens } from '#/ui/navigation/testing/TestScreens';
import { TermsOfUseModal } from './LegalModal';

/**
 * Must be hoisted, because Vitest moves `vi.mock` above the imports and its factory can't use
 * ordinary constants of this module.
 */
const getTermsOfUse = vi.hoisted(() => vi.fn());
vi.mock('#/communication/cloud/api/ApiProvider', () => ({ useApi: () => ({ getTermsOfUse }) }));

const english = { version: '2', content: 'Be **kind**.' };
const german = { version: '2', content: 'Sei **freundlich**.' };

beforeEach(async () => {
  getTermsOfUse.mockReset().mockResolvedValue(english);
  // Without this, the text stored by an earlier test would count as current, and no fetch would
  // happen.
  dispatch(appActions.setTermsOfUse({ version: '', content: '', language: '' }));
  renderInKit(<TestScreens screens={{ Settings: null, [ModalRoute.TERMS_OF_USE]: <TermsOfUseModal /> }} />);
  await expect.poll(() => navigationRef.isReady()).toBe(true);
});
afterEach(() => i18n.changeLanguage('en'));

it('shows the title only once if the text starts with it', async () => {
  getTermsOfUse.mockResolvedValue({ version: '2', content: '# Terms of use\n\nBe **kind**.' });

  await openTerms();

  await expect.element(page.getByText('kind')).toBeVisible();
  expect(page.getByText('Terms of use').elements()).toHaveLength(1);
});

it('fetches the terms of use only once', async () => {
  await openTerms();
  await expect.element(page.getByText('kind')).toBeVisible();
  await closeTerms();

  await openTerms();

  await expect.element(page.getByText('kind')).toBeVisible();
  expect(getTermsOfUse).toHaveBeenCalledOnce();
});

it('fetches the terms of use again if they haven’t arrived', async () => {
  // Applies to the first call only. The second one gets the English text from `beforeEach`.
  getTermsOfUse.mockRejectedValueOnce(new Error('no network'));
  await openTerms();
  await closeTerms();

  await openTerms();

  await expect.element(page.getByText('kind')).toBeVisible();
  expect(getTermsOfUse).toHaveBeenCalledTimes(2);
});

it('fetches the terms of use again after a change of language', async () => {
  await openTerms();
  await expect.element(page.getByText('kind')).toBeVisible();
  await closeTerms();

  getTermsOfUse.mockResolvedValue(german);
  await i18n.changeLanguage('de');
  navigate(ModalRoute.TERMS_OF_USE); // `openTerms` expects the English title

  await expect.element(page.getByText('freundlich')).toBeVisible();
});

async function openTerms() {
  navigate(ModalRoute.TERMS_OF_USE);
  await expect.element(page.getByText('Terms of use', { exact: true })).toBeVisible();
}

async function closeTerms() {
  navigationRef.goBack();
  // Waits until the title has gone. Otherwise the next `openTerms` could find the title of the
  // closing screen and continue too early.
  await expect.element(page.getByText('Terms of use', { exact: true })).not.toBeInTheDocument();
}
