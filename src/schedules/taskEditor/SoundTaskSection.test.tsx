import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { SoundTaskSection } from './SoundTaskSection';
import { toggle } from './testing/formControls';

const rain = {
  soundName: 'Rain',
  loopFlag: false,
  navigateToSoundSelection: () => {},
  setLoopFlag: () => {},
};

it('the user can press the chosen sound to replace it', async () => {
  const navigateToSoundSelection = vi.fn();
  renderInKit(<SoundTaskSection {...rain} navigateToSoundSelection={navigateToSoundSelection} />);

  await userEvent.click(page.getByRole('button', { name: 'Rain' }));

  expect(navigateToSoundSelection).toHaveBeenCalledOnce();
});

it.each([
  ['starts', { loopFlag: false, changed: true }],
  ['stops', { loopFlag: true, changed: false }],
])('the switch "Loop" %s the repetition of the sound', async (_, { loopFlag, changed }) => {
  const setLoopFlag = vi.fn();
  renderInKit(<SoundTaskSection {...rain} loopFlag={loopFlag} setLoopFlag={setLoopFlag} />);

  await userEvent.click(toggle('Loop'));

  expect(setLoopFlag).toHaveBeenCalledExactlyOnceWith(changed);
});
