import { Slider, type SliderProps } from './Slider';

interface BrightnessComponentProps extends SliderProps {
  /** Passes values on while the knob still moves. */
  changeOnDrag?: boolean;
}

/** A slider whose value counts once it is let go. */
export const BrightnessComponent = ({
  onChange,
  changeOnDrag = false,
  ...slider
}: BrightnessComponentProps) => (
  <Slider {...slider} onChange={changeOnDrag ? onChange : undefined} onRelease={onChange} />
);
