import { expect, onTestFinished } from 'vitest';
import { makeTenPercentBrighter } from './makeTenPercentBrighter';
import { slider } from './sliders';

/** Makes the lamps ten percent brighter with the slider. Fails unless the slider shows both values. */
export async function moveSlider({ from, to }: { from: string; to: string }): Promise<void> {
  await expect.element(slider).toHaveTextContent(from);
  // Simulated lamps don't confirm the change, so the slider shows the new value only for a moment.
  const newTexts = recordTexts(slider.element());
  await makeTenPercentBrighter();
  await expect.poll(() => newTexts).toContain(to);
}

/** Returns a list of all texts that the element shows from now on, even if only for a moment. */
function recordTexts(element: Element): string[] {
  const texts: string[] = [];
  const observer = new MutationObserver(() => texts.push(element.textContent));
  observer.observe(element, { subtree: true, childList: true, characterData: true });
  onTestFinished(() => observer.disconnect());
  return texts;
}
