/*
 * Shows toasts, a card and a box with fixed contents and no state. The toasts are drawn directly
 * as elements, so they stay in place among the other components and all appear at the same time.
 */
import { View } from 'react-native';
import {
  CustomToastError,
  CustomToastInfo,
  CustomToastSuccess,
  CustomToastWarning,
} from '../../alerts/toastConfig';
import { Box } from '../../Box';
import picture from '../../background/vanteri.svg';
import { Card } from '../../Card';
import { Label } from '../../Label';

export function Cards() {
  // Shared by three toasts. The last one gets a title alone, to show the layout without a second
  // text.
  const toast = { text1: 'Firmware update', text2: 'Stehlampe has been updated to version 1.4.2.' };
  // The negative margin around the toasts cancels the padding of 20 that the tests put around each
  // example.
  return (
    <View style={{ gap: 16 }}>
      <View style={{ marginHorizontal: -20, alignItems: 'center', gap: 12 }}>
        <CustomToastSuccess {...toast} />
        <CustomToastWarning {...toast} />
        <CustomToastError {...toast} />
        <CustomToastInfo text1="Only a title" />
      </View>
      <Card
        title="A lamp that follows the sun through the day"
        description="It wakes you gently and turns warm in the evening."
        imageURL={picture}
        iconName="external"
        onIconPress={() => {}}
        onPress={() => {}}
      />
      <Box>
        <Label text="A box" />
      </Box>
    </View>
  );
}
