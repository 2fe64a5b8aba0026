import { createContext, use } from 'react';
import type { EphemeralRuntime } from './ephemeralRuntime.records.ts';

/** Null where nobody acts, as for visitors without an account. */
export const EphemeralRuntimeContext = createContext<EphemeralRuntime | null>(null);

export const useEphemeralRuntime = () => use(EphemeralRuntimeContext);
