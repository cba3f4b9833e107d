import { type ReactNode, useState } from 'react';
import { Pressable, Text } from 'react-native';

/** A button, 200 pixels high, that is replaced by its children when it is pressed. */
export function RevealOnPress({ label, children }: { label: string; children: ReactNode }) {
  const [isRevealed, setIsRevealed] = useState(false);
  if (isRevealed) return children;
  return (
    <Pressable onPress={() => setIsRevealed(true)} style={{ height: 200 }}>
      <Text>{label}</Text>
    </Pressable>
  );
}
