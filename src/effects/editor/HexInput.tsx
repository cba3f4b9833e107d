import { useState } from 'react';
import { isValidHex, type RGBColor } from '#/core/colors/colors';
import { hexToRgb, rgbToHex } from '#/core/colors/colorTexts';
import { ChannelInput } from './ChannelInput';

interface HexInputProps {
  color: RGBColor;
  onChoose(color: RGBColor): void;
}

/** A colour as its six digits, with or without a "#"; three are the short form, F80 for FF8800. */
export function HexInput({ color, onChoose }: HexInputProps) {
  /** Stays until the user leaves the field, so that a colour on the way to another doesn't change it. */
  const [typed, setTyped] = useState<string>();
  const type = (input: string) => {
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
      onChangeText={type}
      onBlur={() => setTyped(undefined)}
      style={{ width: 92 }}
    />
  );
}
