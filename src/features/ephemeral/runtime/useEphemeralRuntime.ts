import { createContext, use } from 'react';
import { codeError } from '#core/data/errors.ts';
import { type ContentRuntime, hasContent } from './ephemeralRuntime.controller.ts';
import type { EphemeralRuntime } from './ephemeralRuntime.records.ts';

/** Null where nobody acts, as for visitors without an account. */
export const EphemeralRuntimeContext = createContext<EphemeralRuntime | null>(null);

export const useEphemeralRuntime = () => use(EphemeralRuntimeContext);

/** For screens of stories and Reels, which are shown only where those exist. */
export function useContentRuntime(): ContentRuntime {
  const runtime = useEphemeralRuntime();
  if (!hasContent(runtime)) throw codeError('EPHEMERAL_PROVIDER_REQUIRED');
  return runtime;
}

export const useStoryUiService = () => useContentRuntime().storyUiService;
