import type { SessionViewRuntime } from '#core/identity/auth.ts';
import type { PresentationStore } from '#storage/cache/cache.records.ts';
import type { createSupabaseApplicationServices } from './services.ts';

/**
 * What every screen reaches the backend and the device's stores with. A member that start-up left
 * closed is null. What `services/` itself loads must name its own types: this one would be a circle.
 */
type ApplicationServices = ReturnType<typeof createSupabaseApplicationServices>;

/** The services of a running page; `R` is the whole session runtime where the application reads it. */
export interface Services<R extends SessionViewRuntime = SessionViewRuntime>
  extends ApplicationServices {
  presentationStore: PresentationStore;
  projectId: string;
  runtime: R;
}
