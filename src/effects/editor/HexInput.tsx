import { useState } from 'react';
import { isValidHex, type RGBColor } from '#/core/colors/colors';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import { ChannelInput } from './ChannelInput';

interface HexInputProps {
  color: RGBColor;
  onChoose(color: RGBColor): void;
}

/** A text field for a colour of six digits, with or without "#". Three digits are the short form: F80 is FF8800. */
export function HexInput({ color, onChoose }: HexInputProps) {
  /** The text that the user is typing. Until the user leaves the field, changes of the colour don't replace it. */
  const [typed, setTyped] = useState<string>();
  const handleInput = (input: string) => {
    const text = input.trim().replace(/^#/, '');
    if (text.length > 6) return;
    setTyped(text);
    const digits = text.length === 3 ? text.replace(/./g, '$&$&') : text;
    const chosen = isValidHex(`#${digits}`) && hexToRgb(digits);
    if (chosen) onChoose(chosen);
  };
  return (
    <ChannelInput
      accessibilityLabel="HEX"
      autoCapitalize="characters"
      value={typed ?? rgbToHex(color, '').slice(1).toUpperCase()}
      onChangeText={handleInput}
      onBlur={() => setTyped(undefined)}
      style={{ width: 92 }}
    />
  );
}
