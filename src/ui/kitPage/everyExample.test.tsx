import { describe, expect, it } from 'vitest';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { expectVisibleFocusRing } from './testing/focusRings';
import {
  exampleNames,
  findControls,
  findControlsSmallerThan,
  findSeriousFaults,
  pressTabUntilFocused,
  showExample,
} from './testing/showExample';

const { TOVRA_LIGHT, TOVRA_DARK } = ThemeVariants;

// The app's components are shown to developers in examples, such as "Buttons" and "Forms". Each example keeps these rules.
describe.each(exampleNames)('%s', (name) => {
  it.each([
    ['light', TOVRA_LIGHT],
    ['dark', TOVRA_DARK],
  ])('has no serious accessibility faults in the %s theme', async (_, theme) => {
    await showExample(name, theme);

    expect(await findSeriousFaults()).toEqual([]);
  });

  it('shows a ring around each control that the user reaches with the Tab key', async () => {
    await showExample(name, TOVRA_LIGHT);

    for (const control of findControls()) {
      await pressTabUntilFocused(control);
      await expectVisibleFocusRing(control);
    }
  });

  it('has controls with a touch area of at least 44 × 44 points', async () => {
    await showExample(name, TOVRA_LIGHT);

    expect(findControlsSmallerThan(44)).toEqual([]);
  });
});
