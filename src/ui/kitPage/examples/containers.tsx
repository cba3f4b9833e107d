/*
 * Shows components that wrap others: a background picture, a stroke detector, an overlay and a
 * condition. `Egg` drives the state: it reports single letters, which are written into its own
 * paragraph, and a catch, which turns on the condition of the last container.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { Box } from '../../Box';
import { BackgroundImageContainer } from '../../background/BackgroundImageContainer';
import { ConditionContainer } from '../../ConditionContainer';
import { Egg } from '../../Egg';
import { Label } from '../../Label';
import { OverlayContainer } from '../../OverlayContainer';
import { Paragraph } from '../../Paragraph';

export function Containers() {
  // Letters in the order they were reported. After "R" and then "L", the paragraph ends in "RL".
  const [strokes, setStrokes] = useState('');
  // Only ever set to true, so the condition holds until the example is mounted again.
  const [caught, setCaught] = useState(false);
  return (
    <View style={{ gap: 16 }}>
      <View style={{ height: 480, marginHorizontal: -20 }}>
        <BackgroundImageContainer>
          <Box style={{ margin: 20 }}>
            <Label text="In front of the theme's picture" />
          </Box>
        </BackgroundImageContainer>
      </View>
      <Egg setps="RL" onCatch={() => setCaught(true)} onAction={(letter) => setStrokes(strokes + letter)}>
        <Box>
          <Paragraph text={`Stroke right, then left: ${strokes}`} />
        </Box>
      </Egg>
      <OverlayContainer
        back={<Box style={{ width: 120, height: 60 }} />}
        front={<Label text="On top" />}
        containerStyle={{ alignSelf: 'center' }}
      />
      <ConditionContainer condition={caught}>
        <Label text="Caught!" />
      </ConditionContainer>
    </View>
  );
}
