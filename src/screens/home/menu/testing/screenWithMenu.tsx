import { Pressable, StyleSheet } from 'react-native';
import { page } from 'vitest/browser';
import { Route } from '#/core/navigation/routes';
import { Button } from '#/ui/Button';
import { renderInKit } from '#/ui/kitPage/renderInKit';
import { MenuProvider } from '../MenuProvider';
import { useMenu } from '../useMenu';

interface ScreenProps {
  /** The route of the screen, on which the entries of the menu depend. */
  route: string;
  /** Called when the user presses the screen anywhere outside the menu and its button. */
  onPress?(): void;
}

/** Shows a screen, and presses its button for the menu. */
export async function openMenuOn(screen: ScreenProps): Promise<void> {
  renderInKit(
    <MenuProvider>
      <Screen {...screen} />
    </MenuProvider>,
  );
  await page.getByRole('button', { name: 'Open menu' }).click();
}

export const openMenuOnHomeScreen = (onPress?: () => void): Promise<void> =>
  openMenuOn({ route: Route.DEVICE_GROUP_ROOM, onPress });

function Screen({ route, onPress }: ScreenProps) {
  const { show } = useMenu();
  return (
    <>
      <Pressable onPress={onPress} style={StyleSheet.absoluteFill} />
      <Button text="Open menu" onPress={() => show(route)} />
    </>
  );
}

/** Finds an entry of the open menu. */
export const entry = (name: string) => page.getByRole('button', { name });
