import type { ReactNode } from 'react';
import type { Services } from '#backend/services.records.ts';
import type { ActiveContext } from '#core/scope.ts';

interface IdentityImageProviderProps {
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  workerService: Services['workerProfileService'];
  companyService: Services['companyMediaService'];
  children: ReactNode;
}

/** Profile pictures come from their public addresses until private ones can be resolved. */
export function IdentityImageProvider({ children }: IdentityImageProviderProps) {
  return children;
}
