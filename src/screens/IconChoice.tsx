import { useTranslation } from 'react-i18next';
import { Header } from '#/ui/Header';
import { preDefinedHeaderCombinations } from '#/ui/layouts/headerConfig';
import { ModalLayout } from '#/ui/layouts/ModalLayout';
import { preDefinedScreenBehaviorCombinations } from '#/ui/layouts/screenBehavior';
import { IconsView, type IconsViewProps } from './IconsView';

interface IconChoiceProps extends IconsViewProps {
  /** The line above the headline, which says what the icon is for. */
  overline: string;
}

/** A modal screen where the user picks an icon for a form. */
export function IconChoice({ overline, ...icons }: IconChoiceProps) {
  const { t } = useTranslation();
  return (
    <ModalLayout
      headerConfig={{ variant: 'leftElementOnly', element: preDefinedHeaderCombinations.standardClose }}
      screenBehavior={preDefinedScreenBehaviorCombinations.scroll}
    >
      <Header
        center
        overline={overline}
        headline={t('air_puvra:select_icon')}
        paragraph={t('air_puvra:select_icon_paragraph')}
      />
      <IconsView {...icons} />
    </ModalLayout>
  );
}
