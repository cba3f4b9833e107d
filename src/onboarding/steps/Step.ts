import { fromPromise, type PromiseActorLogic } from 'xstate';
import type { OnboardingContext } from '../onboardingContext';

/**
 * A step of a setup. The promise resolves when the step is done, and rejects if it has failed. When the signal aborts,
 * the setup has left the step, which must no longer change the device or the phone's Wi-Fi.
 */
export type Step<Result = void> = (context: OnboardingContext, signal: AbortSignal) => Promise<Result>;

type Actors<Steps> = {
  [Name in keyof Steps]: Steps[Name] extends Step<infer Result>
    ? PromiseActorLogic<Result, OnboardingContext>
    : never;
};

export const asActors = <Steps extends Record<string, Step<unknown>>>(steps: Steps): Actors<Steps> =>
  Object.fromEntries(
    Object.entries(steps).map(([name, step]) => [
      name,
      fromPromise<unknown, OnboardingContext>(({ input, signal }) => step(input, signal)),
    ]),
  ) as Actors<Steps>;
