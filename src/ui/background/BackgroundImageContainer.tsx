import { type ReactNode, useEffect, useState } from 'react';
import { ImageBackground, type StyleProp, View, type ViewStyle } from 'react-native';
import { useSelector } from 'react-redux';
import { isLoggedIn } from '#/core/account/accountSlice';
import { getImagePath } from '#/core/downloadedFiles';
import { ThemeVariants } from '#/core/themes/themeVariants';
import { getColorScheme } from '#/platform/device';
import { documents } from '#/platform/documents';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';
import { useThemeManager } from '../theme/themeManager';
import dark from './dark.svg';
import light from './light.svg';
import vanteri from './vanteri.svg';

const bundledPictures: Partial<Record<string, string>> = { '1': light, '2': dark, '3': dark, '4': vanteri };

interface BackgroundImageContainerProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Renders the theme's picture behind the screens. It is visible if the theme's background is translucent. */
export function BackgroundImageContainer({ children, style }: BackgroundImageContainerProps) {
  const [styles] = useTheme(sheet);
  const { themeId } = useThemeManager();
  // Most logged-in users have the downloaded picture. Starting with it prevents a flash of the built-in picture.
  const [isDownloaded, setIsDownloaded] = useState(Boolean(useSelector(isLoggedIn)));

  useEffect(() => {
    if (!themeId) return;
    let isStale = false;
    documents.exists(getImagePath(themeId)).then(
      (exists) => {
        if (!isStale) setIsDownloaded(exists);
      },
      () => {}, // keeps the current picture
    );
    return () => {
      isStale = true;
    };
  }, [themeId]);

  return (
    <ImageBackground
      source={{ uri: getPictureUri(themeId, isDownloaded) }}
      resizeMode="cover"
      style={[styles.picture, style]}
    >
      <View style={styles.background}>{children}</View>
    </ImageBackground>
  );
}

function getPictureUri(themeId: string | undefined, isDownloaded: boolean): string | undefined {
  if (themeId && isDownloaded) return documents.uri(getImagePath(themeId));
  const { TOVRA_DARK, TOVRA_LIGHT } = ThemeVariants;
  return bundledPictures[themeId ?? (getColorScheme() === 'dark' ? TOVRA_DARK : TOVRA_LIGHT)];
}

const sheet = createThemedStyles(({ background, backgroundSecondary }) => ({
  // Keeps texts readable if the theme's picture is missing.
  picture: { flex: 1, justifyContent: 'center', backgroundColor: backgroundSecondary },
  background: { flex: 1, backgroundColor: background },
}));
