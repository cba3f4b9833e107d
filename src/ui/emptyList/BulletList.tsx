import type { ReactNode } from 'react';
import { type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { Paragraph } from '../Paragraph';
import { createThemedStyles, useTheme } from '../theme/createThemedStyles';

interface BulletListProps {
  containerStyle?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

export function BulletList({ containerStyle, children }: BulletListProps) {
  const [styles] = useTheme(sheet);
  return <View style={[styles.list, containerStyle]}>{children}</View>;
}

export const BulletListTitle = ({
  title,
  titleStyle,
}: {
  title: string;
  titleStyle?: StyleProp<TextStyle>;
}) => <Paragraph text={title} style={titleStyle} />;

interface BulletLook {
  /** A text, or an element that is rendered as it is. */
  bullet?: ReactNode;
  bulletStyle?: StyleProp<TextStyle>;
  bulletTextStyle?: StyleProp<TextStyle>;
  bulletItemWrapperStyle?: StyleProp<ViewStyle>;
}

interface BulletCoreListProps extends BulletLook {
  /** All items in one text, with separators between them. */
  fullText: string;
  separator?: string;
}

export const BulletCoreList = ({ fullText, separator = '#', ...look }: BulletCoreListProps) =>
  fullText.split(separator).map((text, index) => <BulletItem key={index} text={text} {...look} />);

export function BulletItem({ text, bullet = '●', ...look }: BulletLook & { text: string }) {
  const [styles] = useTheme(sheet);
  return (
    <View style={[styles.item, look.bulletItemWrapperStyle]}>
      {typeof bullet === 'string' ? (
        <Text style={[styles.bullet, look.bulletStyle]}>{`${bullet} `}</Text>
      ) : (
        bullet
      )}
      <Paragraph text={text} style={[styles.text, look.bulletTextStyle]} />
    </View>
  );
}

const sheet = createThemedStyles(({ text, size }) => ({
  list: { gap: size.l },
  item: { flexDirection: 'row' },
  bullet: { color: text, fontSize: 14, lineHeight: 24 },
  text: { flexShrink: 1 },
}));
