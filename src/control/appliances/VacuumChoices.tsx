import type { ComponentType } from 'react';
import { useTranslation } from 'react-i18next';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import type { IconProps } from '#/icons/IconProps';
import { ListItem } from '#/ui/ListItem';
import { createThemedStyles, useTheme } from '#/ui/theme/createThemedStyles';
import { AccordionListItem, type AccordionProps } from './AccordionListItem';
import { type SuctionPower, suctionPowerLevels, vacuumCleanerModes } from './vacuumModes';

interface Choice {
  value: number;
  label: string;
  icon: ComponentType<IconProps>;
}

interface ChoicesProps extends Partial<Omit<AccordionProps, 'selected' | 'children'>> {
  handleSelectFn(value: number): void;
  /** The style of the view around the card. */
  style?: StyleProp<ViewStyle>;
  /** The style of each row. */
  accordionListItemStyle?: StyleProp<ViewStyle>;
}

interface ChoiceAccordionProps extends ChoicesProps {
  /** The section of the app's texts that has the titles of the card and its choices. */
  texts: 'cleaning_mode' | 'suction_power';
  choices: readonly Choice[];
  active: unknown;
}

/** When closed, the card shows only the active choice. */
function ChoiceAccordion(props: ChoiceAccordionProps) {
  const { texts, choices, active, handleSelectFn, style, accordionListItemStyle, ...accordion } = props;
  const { t } = useTranslation();
  const [styles, { accent, text }] = useTheme(sheet);
  const titleOf = ({ label }: Choice) => t(`${texts}:${label}:title`);
  const chosen = choices.find(({ value }) => value === active);
  return (
    <View style={style}>
      <AccordionListItem
        headerTitle={t(`${texts}:header`)}
        selected={chosen && { label: titleOf(chosen), icon: <chosen.icon iconColor={accent} /> }}
        {...accordion}
      >
        {choices.map((choice, index) => {
          const isActive = choice === chosen;
          return (
            <ListItem
              key={choice.value}
              label={titleOf(choice)}
              hint={titleOf(choice)}
              active={isActive}
              icon={<choice.icon iconColor={isActive ? accent : text} />}
              divider={index < choices.length - 1}
              onPress={() => handleSelectFn(choice.value)}
              style={[styles.row, accordionListItemStyle]}
            />
          );
        })}
      </AccordionListItem>
    </View>
  );
}

const modes = vacuumCleanerModes.map(({ mode: value, ...choice }): Choice => ({ value, ...choice }));

interface ModeSelectionComponentProps extends ChoicesProps {
  activeMode?: unknown;
}

export const ModeSelectionComponent = ({ activeMode, ...props }: ModeSelectionComponentProps) => (
  <ChoiceAccordion texts="cleaning_mode" choices={modes} active={activeMode} {...props} />
);

interface SuctionPowerComponentProps extends ChoicesProps {
  activeSuctionPower?: unknown;
  /** The levels to choose from. By default, all of them. */
  allSuctionPowers?: readonly SuctionPower[];
}

export const SuctionPowerComponent = ({
  activeSuctionPower,
  allSuctionPowers = suctionPowerLevels,
  ...props
}: SuctionPowerComponentProps) => (
  <ChoiceAccordion
    texts="suction_power"
    choices={allSuctionPowers.map(({ suction: value, ...choice }) => ({ value, ...choice }))}
    active={activeSuctionPower}
    {...props}
  />
);

const sheet = createThemedStyles(() => ({
  // The card behind the rows may be translucent, so its colour must not be drawn a second time.
  row: { minHeight: 64, backgroundColor: 'transparent' },
}));
