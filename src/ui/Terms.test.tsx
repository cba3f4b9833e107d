/*
 * Tests the terms check box together with its two links, inside a navigator with a screen for the
 * form and one for the privacy policy. The tests look at the store and the current route too,
 * because the check box alone wouldn't show that either has changed.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { getTermsAccepted } from '#/core/account/accountSlice';
import { navigationRef } from '#/core/navigation/navigation';
import { getState } from '#/core/store/storeAccess';
import { renderInKit } from './kitPage/renderInKit';
import { TestScreens } from './navigation/testing/TestScreens';
import { Terms } from './Terms';
import { pressKey } from './testing/pressKey';

describe('the checkbox for the terms', () => {
  const checkbox = page.getByRole('checkbox');
  beforeEach(() => {
    // The privacy policy needs no content, but its route must exist for the link to have a
    // destination.
    renderInKit(<TestScreens screens={{ Registration: <Terms />, ModalPrivacyPolicy: null }} />);
  });

  it('stores whether the user accepts the terms', async () => {
    await userEvent.click(checkbox);
    await expect.element(checkbox).toBeChecked();
    // The check box renders its own local state, so the store has to be checked separately.
    expect(getTermsAccepted(getState())).toBe(true);

    await userEvent.click(checkbox);
    await expect.element(checkbox).not.toBeChecked();
    expect(getTermsAccepted(getState())).toBe(false);
  });

  // Moving on with Tab also verifies the order: check box, terms of use, privacy policy.
  it('is followed by two links that the keyboard reaches and opens', async () => {
    await pressKey(checkbox, '{Tab}');
    await expect.element(page.getByRole('link', { name: 'terms of use' })).toHaveFocus();
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByRole('link', { name: 'privacy policy' })).toHaveFocus();

    await userEvent.keyboard('{Enter}');

    await expect.poll(() => navigationRef.getCurrentRoute()?.name).toBe('ModalPrivacyPolicy');
  });
});
