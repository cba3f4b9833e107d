import { type NavigationProp, type ParamListBase, useNavigation } from '@react-navigation/native';
import { type ReactNode, useContext, useLayoutEffect } from 'react';
import { FormContext } from '../forms/formContext';
import { CustomHeader } from './CustomHeader';
import { HeaderIcon } from './HeaderIcon';
import type { HeaderConfig, HeaderElement } from './headerConfig';

export type Navigation = NavigationProp<ParamListBase>;

/** Puts the configured row in the place of the navigator's header. */
export function useHeader(config: HeaderConfig, topMargin: number, withFormContext = false): Navigation {
  const navigation = useNavigation<Navigation>();
  const formOfScreen = useContext(FormContext);
  const form = withFormContext ? formOfScreen : null;

  useLayoutEffect(() => {
    const draw = (element: HeaderElement): ReactNode => {
      const drawn =
        element.type === 'custom' ? (
          element.component
        ) : (
          <HeaderIcon
            iconName={element.iconName}
            onPress={element.pressHandler ?? (() => navigation.goBack())}
          />
        );
      // The navigator draws its header outside the screen, where the form is out of reach.
      return form ? <FormContext value={form}>{drawn}</FormContext> : drawn;
    };
    const { left, right } = slotsOf(config);
    navigation.setOptions({
      headerShown: true,
      header: () => (
        <CustomHeader
          topMargin={topMargin}
          leftElement={left && draw(left)}
          rightElement={right && draw(right)}
        />
      ),
    });
  }, [config, navigation, form, topMargin]);

  return navigation;
}

function slotsOf(config: HeaderConfig): { left?: HeaderElement; right?: HeaderElement } {
  switch (config.variant) {
    case 'blankHeader':
      return {};
    case 'leftElementOnly':
      return { left: config.element };
    case 'rightElementOnly':
      return { right: config.element };
    case 'leftAndRightElement':
      return config.elements;
  }
}
