import type { ReactNode } from 'react';
import type { KeptSlot } from '#app/shell/RetainedRoute.tsx';
import type { Shell } from '#app/shell/useShell.ts';

export type Guard = (shell: Shell) => unknown;

interface Screen {
  /** Whether this person, context and backend have the screen. */
  when?: Guard;
  loading?: string;
  /** Stands over that text. */
  loadingHeading?: string;
}

/** A screen that stays mounted, hidden, while another page is shown. */
export interface KeptScreen extends Screen {
  /** Marks the screen's container for the start-up and for saved copies. */
  name: string;
  /** Whether the address means this screen, where several share a path. */
  at?: Guard;
  /** What else makes it another screen, besides the session and the context. */
  identity?: (shell: Shell) => string;
  /** Asked in place of the screen's own test. */
  canPark?: (shell: Shell) => boolean;
  render: (shell: Shell, slot: KeptSlot) => ReactNode;
}

/** A screen that comes and goes with its address. */
export interface PlainScreen extends Screen {
  redirect?: string;
  render?: (shell: Shell) => ReactNode;
}

export interface RouteEntry {
  path: string | readonly string[];
}
export type RetainedEntry = RouteEntry & KeptScreen;
export type PlainEntry = RouteEntry & PlainScreen;

export const inWorker: Guard = ({ scope }) => scope.context_type === 'worker';
export const inCompany: Guard = ({ scope }) => scope.context_type === 'company';
