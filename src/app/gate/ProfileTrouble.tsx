import { AccountErasurePanel } from '#app/account/AccountErasurePanel.tsx';
import { signInAgain, signOut } from '#app/account/leaving.ts';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { CompanyLifecyclePanel } from '#features/company-management/lifecycle/CompanyLifecyclePanel.tsx';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon, SignOutIcon } from '#ui/icons.ts';

/** Signed in, but no profile can be used: says so, and keeps the ways out of the account open. */
export function ProfileTrouble({
  services,
  foreground,
  canRetry,
}: {
  services: Services;
  foreground: boolean;
  /** The contexts could not be read, as opposed to holding none that may be used. */
  canRetry: boolean;
}) {
  const auth = useAuth();
  const { user, authGeneration, checkAppState } = auth;
  const { refresh } = useUserContext();
  const { companyLifecycleService, accountErasureService } = services;
  const accountId = user!.id;

  return (
    <main className="mx-auto flex min-h-dvh max-w-md flex-col justify-center gap-6 px-4 py-16">
      <div className="flex flex-col items-center gap-4 text-center">
        <BrandMark className="size-12 text-brand" />
        <p role="alert" className="text-balance">
          {canRetry
            ? 'Impossibile verificare i profili. '
            : 'Il profilo richiede una verifica. Riprova o contatta l’assistenza.'}
        </p>
        {canRetry && (
          <Button variant="filled" icon={RetryIcon} onClick={() => void refresh()}>
            Riprova
          </Button>
        )}
        <Button variant="plain" icon={SignOutIcon} onClick={() => void signOut({ services, auth })}>
          Esci da questo account
        </Button>
      </div>
      {companyLifecycleService && (
        <CompanyLifecyclePanel
          service={companyLifecycleService}
          accountId={accountId}
          authGeneration={authGeneration}
          foreground={foreground}
          isAdmin={user?.role === 'admin'}
          onChanged={async () => {
            await checkAppState();
            await refresh();
          }}
        />
      )}
      {accountErasureService && (
        <AccountErasurePanel
          service={accountErasureService}
          accountId={accountId}
          onLogin={() => signInAgain({ services, auth })}
        />
      )}
    </main>
  );
}
