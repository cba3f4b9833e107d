/*
 * Draws a card with an optional header, a picture, a title row and a description, one below the
 * other. The same content goes into a `PressableBox` if there is an `onPress`, and into a plain
 * `Box` otherwise. The icon in the title row has its own handler, so a pressable card has two
 * separate targets.
 */
import type { ReactNode } from 'react';
import { type ImageStyle, type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { ExternalLink } from '#/icons';
import { Box } from './Box';
import { Label } from './Label';
import { Paragraph } from './Paragraph';
import { PressableBox } from './PressableBox';
import { RemoteImage } from './RemoteImage';
import { createThemedStyles, useTheme } from './theme/createThemedStyles';
import { Fonts } from './theme/typography';

interface CardProps {
  title?: string;
  titleLine?: number;
  description?: string;
  descriptionLine?: number;
  imageURL?: string;
  /** If set, the icon for external links is shown. The value itself is ignored. */
  iconName?: string;
  /**
   * Needs `iconName`, because without it there is no icon to press.
   */
  onIconPress?(): void;
  onPress?(): void;
  header?: ReactNode;
  containerStyle?: StyleProp<ViewStyle>;
  /**
   * Replaces the default style instead of adding to it, so the width, the ratio and the rounded
   * corners have to be given again. `titleStyle` works in the same way, while `paragraphStyle` is
   * added to the default.
   */
  imageStyle?: StyleProp<ImageStyle>;
  titleStyle?: StyleProp<TextStyle>;
  paragraphStyle?: StyleProp<TextStyle>;
}

export function Card(props: CardProps) {
  const {
    title,
    titleLine = 2,
    description,
    descriptionLine,
    imageURL,
    iconName,
    onIconPress,
    onPress,
  } = props;
  const [styles, colors] = useTheme(sheet);
  const cardStyle = [styles.card, props.containerStyle];
  // The picture and the texts are `untouchable`, so a press on them goes to the box around the
  // content. The title row is `box-none`: it takes no presses itself, but its children can, which
  // leaves the icon as the one part that reacts on its own.
  const content = (
    <>
      {props.header}
      <View style={styles.untouchable}>
        <RemoteImage uri={imageURL} style={props.imageStyle ?? styles.image} />
      </View>
      {(title !== undefined || iconName) && (
        <View style={styles.titleRow}>
          <Label
            text={title}
            numberOfLines={titleLine}
            style={[props.titleStyle ?? styles.title, styles.untouchable]}
          />
          {iconName && (
            <View style={styles.icon}>
              <ExternalLink iconColor={colors.text} onPress={onIconPress} />
            </View>
          )}
        </View>
      )}
      {description !== undefined && (
        <Paragraph
          text={description}
          numberOfLines={descriptionLine}
          style={[styles.description, props.paragraphStyle, styles.untouchable]}
        />
      )}
    </>
  );
  // The spoken name is needed only for the pressable card. It is the title or, if that is
  // undefined, the description.
  if (!onPress) return <Box style={cardStyle}>{content}</Box>;
  return (
    <PressableBox accessibilityLabel={title ?? description} onPress={onPress} style={cardStyle}>
      {content}
    </PressableBox>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  card: {
    flexDirection: 'column',
    padding: 0,
    paddingBottom: size.l,
    marginBottom: size.l,
    // Has to match the picture's radius. Otherwise, the card would be visible behind the picture's corners.
    borderRadius: size.borderRadius,
  },
  untouchable: { pointerEvents: 'none' } as const,
  image: {
    width: '100%',
    aspectRatio: 0.8,
    marginBottom: 12,
    borderTopLeftRadius: size.borderRadius,
    borderTopRightRadius: size.borderRadius,
  },
  titleRow: { flexDirection: 'row', justifyContent: 'space-between', pointerEvents: 'box-none' },
  title: {
    ...Fonts.button,
    color: text,
    flexBasis: '80%',
    flexGrow: 1,
    flexShrink: 1,
    marginLeft: size.l,
    marginBottom: size.m,
  },
  icon: { marginHorizontal: size.l },
  description: { marginHorizontal: size.l, fontSize: 15 },
}));
