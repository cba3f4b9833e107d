import { Slider, type SliderProps } from './Slider';

interface BrightnessComponentProps extends SliderProps {
  /** Whether to call `onChange` also while the knob is moving. */
  changeOnDrag?: boolean;
}

/** A slider that calls `onChange` only when the knob is released, unless `changeOnDrag` is set. */
export const BrightnessComponent = ({
  onChange,
  changeOnDrag = false,
  ...slider
}: BrightnessComponentProps) => (
  <Slider {...slider} onChange={changeOnDrag ? onChange : undefined} onRelease={onChange} />
);
