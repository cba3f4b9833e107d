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

const carriedPictures: Partial<Record<string, string>> = { '1': light, '2': dark, '3': dark, '4': vanteri };

interface BackgroundImageContainerProps {
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Draws the theme's picture behind the screens; it shows where the theme's background is translucent. */
export function BackgroundImageContainer({ children, style }: BackgroundImageContainerProps) {
  const [styles] = useTheme(sheet);
  const { themeId } = useThemeManager();
  // The downloads of a logged-in user are there as a rule: believing so avoids a change of pictures.
  const [isDownloaded, setIsDownloaded] = useState(Boolean(useSelector(isLoggedIn)));

  useEffect(() => {
    if (!themeId) return;
    let outdated = false;
    documents.exists(getImagePath(themeId)).then(
      (exists) => {
        if (!outdated) setIsDownloaded(exists);
      },
      () => {}, // without an answer the picture stays as it is
    );
    return () => {
      outdated = true;
    };
  }, [themeId]);

  return (
    <ImageBackground
      source={{ uri: pictureOf(themeId, isDownloaded) }}
      resizeMode="cover"
      style={[styles.picture, style]}
    >
      <View style={styles.background}>{children}</View>
    </ImageBackground>
  );
}

function pictureOf(themeId: string | undefined, isDownloaded: boolean): string | undefined {
  if (themeId && isDownloaded) return documents.uri(getImagePath(themeId));
  const { TOVRA_DARK, TOVRA_LIGHT } = ThemeVariants;
  return carriedPictures[themeId ?? (getColorScheme() === 'dark' ? TOVRA_DARK : TOVRA_LIGHT)];
}

const sheet = createThemedStyles(({ background, backgroundSecondary }) => ({
  // A theme whose picture is missing stays readable on its second background colour.
  picture: { flex: 1, justifyContent: 'center', backgroundColor: backgroundSecondary },
  background: { flex: 1, backgroundColor: background },
}));
