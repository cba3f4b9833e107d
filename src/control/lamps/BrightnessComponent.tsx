import { Slider, type SliderProps } from './Slider';

interface BrightnessComponentProps extends SliderProps {
  /** Whether to call `onChange` while the knob is still moving. */
  changeOnDrag?: boolean;
}

/** A slider that calls `onChange` when the knob is released, and with `changeOnDrag` also during the drag. */
export const BrightnessComponent = ({
  onChange,
  changeOnDrag = false,
  ...slider
}: BrightnessComponentProps) => (
  <Slider {...slider} onChange={changeOnDrag ? onChange : undefined} onRelease={onChange} />
);
