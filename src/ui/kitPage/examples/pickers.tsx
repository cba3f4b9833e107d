/*
 * Shows pickers for durations and times, a colour slider, round icons and a page indicator. The
 * buttons at the top choose which modal is open, and the modals write their results back into the
 * state here. The label prints the duration, the time and the red value, so each change can be
 * seen at once.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { BasicSlider } from '../../BasicSlider';
import { Button } from '../../Button';
import { Header } from '../../Header';
import { Indicator } from '../../Indicator';
import { Label } from '../../Label';
import { DurationPickerModal } from '../../pickers/DurationPickerModal';
import { TimerPickerModal } from '../../pickers/TimerPickerModal';
import { RoundIcon } from '../../RoundIcon';
import { Row } from '../Row';

export function Pickers() {
  // One value instead of three flags, so two modals can't be open together. Null means that all
  // are closed. "full" and "restricted" open the same component, which differs only in
  // `restriction`.
  const [open, setOpen] = useState<'full' | 'restricted' | 'time' | null>(null);
  // In milliseconds: 3,600,000 + 120,000 + 3,000 + 450, which is 1 hour, 2 minutes, 3 seconds and
  // 450 milliseconds. Each unit has a value other than zero.
  const [duration, setDuration] = useState(3_723_450);
  const [time, setTime] = useState({ hour: 7, minute: 30 });
  // Stays within 0 and 255, the limits of the slider, because it is also a colour channel: 120
  // gives the thumb `rgb(120, 0, 0)`.
  const [red, setRed] = useState(120);
  const close = () => setOpen(null);
  // Both duration modals get these props, so a duration saved in one is also the starting value of
  // the other.
  const durationPicker = {
    duration,
    onBackdropPress: close,
    // Stores the new duration and closes the modal. A press on the backdrop only closes it, so the
    // old duration remains.
    handleSubmit: (next: number) => {
      setDuration(next);
      close();
    },
    headerElement: (
      <Header overline="Lampe" headline="Einblenden" paragraph="So lange wird das Licht heller." />
    ),
  };
  return (
    <View style={{ gap: 24 }}>
      <Row>
        <Button text="Duration" onPress={() => setOpen('full')} />
        <Button text="Fade" onPress={() => setOpen('restricted')} />
        <Button text="Time" onPress={() => setOpen('time')} />
      </Row>
      <Label text={`${duration} ms, ${time.hour}:${time.minute}, ${red}`} />
      <BasicSlider
        accessibilityLabel="Red"
        minimumValue={0}
        maximumValue={255}
        step={1}
        value={red}
        thumbTintColor={`rgb(${red}, 0, 0)`}
        linearBackgroundColors={['#000000', '#FF0000']}
        allowTouchTrack
        onValueChange={setRed}
      />
      <Row>
        <RoundIcon icon="room_kitchen" />
        <RoundIcon icon="scene_star" secondary />
        <RoundIcon icon="room_living_room" wrapperSize={96} iconSize={64} />
      </Row>
      <Indicator count={4} activeIndex={1} />
      <DurationPickerModal {...durationPicker} isVisible={open === 'full'} />
      <DurationPickerModal {...durationPicker} isVisible={open === 'restricted'} restriction />
      <TimerPickerModal
        label="Startzeit"
        showPicker={open === 'time'}
        handleBackdropPress={close}
        initialValue={time}
        onSave={setTime}
      />
    </View>
  );
}
