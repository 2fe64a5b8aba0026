import type { Services } from '#backend/services.records.ts';
import type { PresentationIdentity, SessionContinuity } from '#core/auth.ts';
import type { ActiveContext } from '#core/scope.ts';
import type { LocalImageCache, PresentationLease } from '#core/screenRuntime.ts';

interface ScopedServicesOptions {
  services: Services;
  accountId: string;
  authGeneration: number;
  continuity: SessionContinuity | null;
  scope: ActiveContext;
  presentationIdentity: PresentationIdentity | null;
  displayName: string;
}

interface ScopedServices {
  services: Services;
  cache: PresentationLease | null;
  images: LocalImageCache | null;
}

/** Binds the services to an account and context. The device keeps no copies yet, so they stay. */
export function useScopedServices({ services }: ScopedServicesOptions): ScopedServices {
  return { services, cache: null, images: null };
}
