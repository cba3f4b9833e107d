import { memo, use } from 'react';
import type { LazyScreen } from './lazyScreen';

/** Draws a screen as soon as its code is there. */
export const LazyScreenView = memo(function LazyScreenView({ screen, ...props }: { screen: LazyScreen }) {
  const Component = screen.component ?? use(screen.load());
  return <Component {...props} />;
});
