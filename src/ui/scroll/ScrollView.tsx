import { NavigationContext, useScrollToTop } from '@react-navigation/native';
import { type RefObject, useCallback, useContext, useRef } from 'react';
import { ScrollView as PlainScrollView, type ScrollViewProps } from 'react-native';
import { ScrollActionsContext, ScrollToTopContext } from './scrollContext';

/** A scroll view that reports its offset to the surrounding `ScrollProvider`. */
export const ScrollView = (props: ScrollViewProps) => (
  <ReportingScrollView {...props} keyboardShouldPersistTaps="always" />
);

/** A scroll view for forms. The phone keeps the focused field above the keyboard, and dragging closes the keyboard. */
export const KeyboardAwareScrollView = (props: ScrollViewProps) => (
  <ReportingScrollView
    automaticallyAdjustKeyboardInsets
    {...props}
    keyboardShouldPersistTaps="handled"
    keyboardDismissMode="interactive"
  />
);

function ReportingScrollView(props: ScrollViewProps) {
  const view = useRef<PlainScrollView>(null);
  const { updateOffset } = useContext(ScrollActionsContext);
  const navigation = useContext(NavigationContext);
  const scrollToTop = useCallback(() => view.current?.scrollTo({ y: 0, animated: false }), []);
  return (
    <ScrollToTopContext value={scrollToTop}>
      {navigation && <ScrollsToTopOnTabPress view={view} />}
      <PlainScrollView
        {...props}
        ref={view}
        onScroll={({ nativeEvent }) => updateOffset(nativeEvent.contentOffset.y)}
        scrollEventThrottle={200}
        showsVerticalScrollIndicator={false}
        showsHorizontalScrollIndicator={false}
      />
    </ScrollToTopContext>
  );
}

function ScrollsToTopOnTabPress({ view }: { view: RefObject<PlainScrollView | null> }) {
  useScrollToTop(view);
  return null;
}
