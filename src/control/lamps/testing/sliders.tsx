import { type ComponentType, type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { expect } from 'vitest';
import { page } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { untilMeasured } from '#/ui/testing/untilMeasured';
import type { SlidingProps } from '#/ui/useSlider';

export const slider = page.getByRole('slider');

/** Shows a slider that is 300 pixels wide, and waits until it has measured itself. */
export async function showSlider(element: ReactNode): Promise<void> {
  renderInKit(<View style={{ width: 300 }}>{element}</View>);
  await expect.element(slider).toBeVisible();
  await untilMeasured(slider.element());
}

interface ControlledSliderProps {
  slider: ComponentType<SlidingProps>;
  first: number;
  onRelease(value: number): void;
}

/** A slider whose parent applies the chosen value. */
export function ControlledSlider({ slider: Slider, first, onRelease }: ControlledSliderProps) {
  const [value, setValue] = useState(first);
  const apply = (next: number) => {
    setValue(next);
    onRelease(next);
  };
  return <Slider step={1} value={value} onRelease={apply} />;
}
