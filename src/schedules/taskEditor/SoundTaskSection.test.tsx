import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { SoundTaskSection } from './SoundTaskSection';

it('lets the user choose another sound, and loop it', async () => {
  const navigateToSoundSelection = vi.fn();
  const setLoopFlag = vi.fn();
  renderInKit(
    <SoundTaskSection
      soundName="Rain"
      loopFlag={false}
      navigateToSoundSelection={navigateToSoundSelection}
      setLoopFlag={setLoopFlag}
    />,
  );

  await userEvent.click(page.getByRole('button', { name: 'Rain' }));
  expect(navigateToSoundSelection).toHaveBeenCalledExactlyOnceWith();

  await userEvent.click(page.getByRole('switch', { name: 'Loop', exact: true }));
  expect(setLoopFlag).toHaveBeenCalledExactlyOnceWith(true);
});
