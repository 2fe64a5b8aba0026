/*
 * Binds the two image services to the current account and context, and hands them with the
 * viewer's identity to everything below through React context.
 */
import type { ReactNode } from 'react';
import type { ActiveContext } from '#core/identity/scope.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import type { IdentityImageService } from './identityImage.records.ts';
import { IdentityImageContext, type IdentityImageViewer } from './identityImageContext.ts';
import { ownIdentityImageMemo } from './ownIdentityImageMemo.ts';

interface IdentityImageProviderProps {
  accountId: string;
  authGeneration: number;
  scope: ActiveContext;
  workerService?: IdentityImageService | null;
  companyService?: IdentityImageService | null;
  children: ReactNode;
}

/** Shares what is known of profile pictures for as long as the viewer stays. */
export function IdentityImageProvider(props: IdentityImageProviderProps) {
  const { accountId, authGeneration, scope, workerService, companyService, children } = props;
  const { context_type: kind, context_id: id, isReady: ready } = scope;
  // The fields of `scope` are listed one by one, so a new object with the same content changes
  // none of the parts. `authGeneration` is not in the value itself; it is listed so that a new
  // generation counts as a change even for the same account.
  const value = useForParts(
    [accountId, authGeneration, kind, id, ready, workerService, companyService],
    (): IdentityImageViewer => {
      // Both memos share this binding; a service that is absent stays null or undefined.
      const binding = { accountId, contextType: kind, contextId: id };
      return {
        accountId,
        kind,
        id,
        ready,
        worker: workerService && ownIdentityImageMemo(workerService, binding),
        company: companyService && ownIdentityImageMemo(companyService, binding),
      };
    },
  );
  return <IdentityImageContext value={value}>{children}</IdentityImageContext>;
}
