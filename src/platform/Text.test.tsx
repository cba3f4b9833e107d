import { Animated, Text, TextInput } from 'react-native';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { drawPage } from './testing/drawPage';

test('texts follow the size that the user has chosen in the browser', async () => {
  document.documentElement.style.fontSize = '24px';
  const style = { fontSize: 10, lineHeight: 12 };
  drawPage(
    <>
      <Text style={style}>plain</Text>
      <Animated.Text style={[style, { opacity: new Animated.Value(1) }]}>moving</Animated.Text>
      <TextInput style={style} accessibilityLabel="typed" />
    </>,
  );
  for (const text of [page.getByText('plain'), page.getByText('moving'), page.getByLabelText('typed')])
    await expect.element(text).toHaveStyle({ fontSize: '15px', lineHeight: '18px' });
  document.documentElement.style.fontSize = '';
});
