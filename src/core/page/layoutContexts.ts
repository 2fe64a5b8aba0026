import { createContext, type ReactNode, use } from 'react';

/** The header's controls for the one page that draws them inside its own cover; null elsewhere. */
export const OwnerChromeContext = createContext<ReactNode>(null);

export function useOwnerChrome(): ReactNode {
  return use(OwnerChromeContext);
}

/**
 * Null for what belongs to a page that waits, hidden, behind another one. Whoever steps back to that
 * page finds the same number, and whoever comes to it anew another one.
 */
export const PageVisitContext = createContext<number | null>(0);

/**
 * A profile page registers while it shows the owner how visitors see them: the layout then gives
 * up its header and leads back to the owner's page. A navigation ends the registration.
 */
export interface PagePresentation {
  register(token: unknown): () => void;
}

export const PagePresentationContext = createContext<PagePresentation | null>(null);
