import { useState } from 'react';
import { beforeEach, describe, expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { SoundTaskSection } from './SoundTaskSection';

describe('the form for a sound', () => {
  beforeEach(() => renderInKit(<SoundFields />));

  it('lets the user replace the chosen sound by pressing it', async () => {
    await userEvent.click(page.getByRole('button', { name: 'Rain' }));
    await expect.element(page.getByRole('button', { name: 'Waves' })).toBeVisible();
  });

  it('has a switch that repeats the sound', async () => {
    const loop = page.getByRole('switch', { name: 'Loop', exact: true });
    await expect.element(loop).not.toBeChecked();

    await userEvent.click(loop);
    await expect.element(loop).toBeChecked();

    await userEvent.click(loop);
    await expect.element(loop).not.toBeChecked();
  });
});

function SoundFields() {
  const [sound, setSound] = useState('Rain');
  const [loops, setLoops] = useState(false);
  return (
    <SoundTaskSection
      soundName={sound}
      navigateToSoundSelection={() => setSound('Waves')}
      loopFlag={loops}
      setLoopFlag={setLoops}
    />
  );
}
