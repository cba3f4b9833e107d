import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openTestControls } from '#/control/testing/openTestControls';
import { getOpenScreen, showScreens } from '#/control/testing/showScreens';
import { navigate } from '#/core/navigation/navigation';
import { ModalRoute } from '#/core/navigation/routes';
import { button } from '#/ui/testing/button';
import { SelectColorScreen } from './SelectTileScreens';

const EDITOR = ModalRoute.ADD_ROUTINE;
const BLUE = 311; // the id of the colour
const AUTOMATIC = 0; // Music Sync passes this instead of an id while its colours are automatic.
const handleSelectColor = vi.fn();

// All pickers with tiles share this behaviour. The picker for colours is the simplest one.
describe('a picker that an editor has opened for a colour', () => {
  beforeEach(async () => {
    handleSelectColor.mockClear();
    await showScreens(openTestControls(), {
      Home: null, // would open if the picker closed twice
      [EDITOR]: null,
      [ModalRoute.SELECT_COLOR]: <SelectColorScreen />,
    });
    navigate(EDITOR);
    navigate(ModalRoute.SELECT_COLOR, { header: {}, selectedColor: AUTOMATIC, handleSelectColor });
  });

  it('can’t be confirmed before a colour is selected', async () => {
    await expect.element(button('Select')).toBeDisabled();
  });

  it('returns nothing if it is closed without a confirmation', async () => {
    await button('Gold').click();
    await button('close').click();

    await expect.poll(getOpenScreen).toBe(EDITOR);
    expect(handleSelectColor).not.toHaveBeenCalled();
  });

  it('returns the colour once, even after a double click', async () => {
    await button('Blue').click();
    await expect.element(button('Select')).toBeEnabled();
    const selectButton = button('Select').element() as HTMLElement;

    selectButton.click();
    selectButton.click(); // at once, before the picker has closed

    await expect.poll(getOpenScreen).toBe(EDITOR);
    expect(handleSelectColor).toHaveBeenCalledExactlyOnceWith(BLUE);
  });
});
