import { Slider, type SliderProps } from './Slider';

interface BrightnessComponentProps extends SliderProps {
  /** Whether to call `onChange` while the knob is moving, and not only when it is released. */
  changeOnDrag?: boolean;
}

export const BrightnessComponent = ({
  onChange,
  changeOnDrag = false,
  ...slider
}: BrightnessComponentProps) => (
  <Slider {...slider} onChange={changeOnDrag ? onChange : undefined} onRelease={onChange} />
);
