import type { ActiveContext } from '#core/scope.ts';

export interface OAuthConsentRuntime {
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  search: string;
  service: object | null;
  isCurrent(): boolean;
  isInteractive(): boolean;
  navigate(url: string): void;
}

/** No application can be connected yet, and nothing is granted meanwhile. */
export function OAuthConsentPage(_props: { runtime: OAuthConsentRuntime }) {
  return (
    <main className="grid min-h-dvh place-items-center p-6">
      <output className="max-w-sm text-center">
        Il collegamento ad applicazioni esterne non è ancora disponibile. Non è stato concesso alcun
        accesso.
      </output>
    </main>
  );
}
