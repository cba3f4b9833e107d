import { fromPromise, type PromiseActorLogic } from 'xstate';
import type { OnboardingContext } from '../onboardingContext';

/**
 * One step of a set-up: it is done or has failed. Its signal aborts when the run has left the step,
 * which must not touch the device or the phone's Wi-Fi any more.
 */
export type Step<Result = void> = (context: OnboardingContext, signal: AbortSignal) => Promise<Result>;

type Actors<Steps> = {
  [Name in keyof Steps]: Steps[Name] extends Step<infer Result>
    ? PromiseActorLogic<Result, OnboardingContext>
    : never;
};

/** The steps in the form in which the machine runs them. */
export const asActors = <Steps extends Record<string, Step<unknown>>>(steps: Steps): Actors<Steps> =>
  Object.fromEntries(
    Object.entries(steps).map(([name, step]) => [
      name,
      fromPromise<unknown, OnboardingContext>(({ input, signal }) => step(input, signal)),
    ]),
  ) as Actors<Steps>;
