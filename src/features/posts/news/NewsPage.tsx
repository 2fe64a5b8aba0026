import type { Services } from '#backend/services.records.ts';
import type { ParkRef, ScreenRuntime } from '#core/screenRuntime.ts';
import { UnavailableSection } from '#ui/UnavailableSection.tsx';

export interface NewsRuntime extends ScreenRuntime {
  authGeneration: number;
  authorityKey: string;
  service: Services['newsService'];
  initialCategories: readonly string[];
  /** The application is in front and its session stands. */
  ready: boolean;
  /** So it is, and this page is the one on screen. */
  foreground: boolean;
  routeActive: boolean;
  isInteractive(): boolean;
  canParkRef: ParkRef;
}

export default function News(_props: { runtime: NewsRuntime }) {
  return <UnavailableSection />;
}
