import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { darkStep } from '../testing/steps';
import { EffectItemBody } from './EffectItemBody';

/** Props whose values don't matter here. */
const otherProps = {
  step: darkStep,
  families: { rgb_cwww: true },
  shown: { red: 1, green: 1, blue: 1, coldWhite: 0, warmWhite: 0 },
  onMove: vi.fn(),
  onChange: vi.fn(),
};

// Users can type the colour of a step as a hex colour, or as its red, green and blue from 0 to 255.
it.each([
  ['a short hex colour works', { field: 'HEX', typed: '08F', chosen: { red: 0, green: 136, blue: 255 } }],
  [
    '"#" and spaces are ignored',
    { field: 'HEX', typed: '#ff8000 ', chosen: { red: 255, green: 128, blue: 0 } },
  ],
  ['commas are ignored', { field: 'red', typed: '12,', chosen: { red: 12 } }],
  ['an empty field means 0', { field: 'green', typed: '', chosen: { green: 0 } }],
  ['300 means 255', { field: 'blue', typed: '300', chosen: { blue: 255 } }],
])('in the fields for the colour of a step, %s', async (_, { field, typed, chosen }) => {
  const onChoose = vi.fn();
  renderInKit(<EffectItemBody {...otherProps} onChoose={onChoose} />);

  await userEvent.fill(page.getByRole('textbox', { name: field, exact: true }), typed);

  expect(onChoose).toHaveBeenCalledExactlyOnceWith(chosen);
});
