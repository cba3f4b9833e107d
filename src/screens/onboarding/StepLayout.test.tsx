import { useState } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { ScrollView } from '#/ui/scroll/ScrollView';
import { StepLayout } from './StepLayout';

test('a step starts at the top, even if the previous one was scrolled down', async () => {
  renderInKit(<LongSteps />);

  await page.getByRole('button', { name: 'Next' }).click(); // scrolls down to the button

  const headline = page.getByRole('heading', { name: 'Second' });
  // A headline that was scrolled out of view would be above the page.
  await expect.poll(() => headline.element().getBoundingClientRect().top).toBeGreaterThanOrEqual(0);
});

function LongSteps() {
  const [headline, setHeadline] = useState('First');
  return (
    <View style={{ height: 300 }}>
      <ScrollView>
        <StepLayout headline={headline}>
          <View style={{ height: 900 }} />
          <Button text="Next" onPress={() => setHeadline('Second')} />
        </StepLayout>
      </ScrollView>
    </View>
  );
}
