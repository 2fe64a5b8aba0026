/*
 * Explains to a signed-in person why no profile can be used, and offers what still works without
 * one. The `trouble` key picks the sentence and the main button, while signing out is offered for
 * each of them. Below, the company and erasure panels appear if their services exist, both working
 * on the signed-in account. An effect decides where the page starts: at the erasure panel when the
 * address asks for it, otherwise at the top.
 */
import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { AccountErasurePanel } from '#app/account/AccountErasurePanel.tsx';
import { signInAgain, signOut } from '#app/account/leaving.ts';
import type { Services } from '#backend/services.records.ts';
import { useAuth } from '#core/identity/auth.ts';
import { useUserContext } from '#core/identity/userContext.ts';
import { landOn } from '#core/page/landing.ts';
import { parseSettingsLocation } from '#core/routing/settingsLocation.ts';
import { CompanyLifecyclePanel } from '#features/company-management/lifecycle/CompanyLifecyclePanel.tsx';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { RetryIcon, SignOutIcon } from '#ui/icons.ts';

/**
 * The keys double as the type of the `trouble` prop, so a new kind of trouble starts with its
 * sentence here.
 */
const sentences = {
  'profiles-failed': 'Impossibile verificare i profili. ',
  'profile-review': 'Il profilo richiede una verifica. Riprova o contatta l’assistenza.',
  'no-profile': 'Non hai un profilo attivo. Creane uno, oppure riprendi una tua azienda.',
};

/** Signed in, but no profile can be used: says so, and keeps the ways out of the account open. */
export function ProfileTrouble({
  services,
  foreground,
  trouble,
}: {
  services: Services;
  foreground: boolean;
  trouble: keyof typeof sentences;
}) {
  const auth = useAuth();
  const { user, authGeneration, checkAppState } = auth;
  const { refresh, recheck } = useUserContext();
  const { companyLifecycleService, accountErasureService } = services;
  // Relies on the gate, which chooses these screens only after its signed-out check; a null user
  // would throw here.
  const accountId = user!.id;
  const page = useRef<HTMLElement>(null);
  const erasure = useRef<HTMLDivElement>(null);
  const { section } = parseSettingsLocation(useLocation().search);
  // The address alone is not enough: with 'profiles-failed' or 'profile-review' the same query
  // string still starts at the top.
  const isForErasure = trouble === 'no-profile' && section === 'erasure';
  useEffect(() => {
    // Refs are filled before effects run, so a null `erasure` means that the panel was not
    // rendered, and the page scrolls to the top instead. What landOn returns becomes the cleanup
    // of this effect.
    if (isForErasure && erasure.current) return landOn(erasure.current, page.current!);
    window.scrollTo(0, 0);
    return undefined;
  }, [isForErasure]);

  return (
    <main
      ref={page}
      className="mx-auto flex min-h-dvh max-w-md flex-col justify-center gap-6 px-4 py-16"
    >
      <div className="flex flex-col items-center gap-4 text-center">
        <BrandMark className="size-12 text-brand" />
        <p role="alert" className="text-balance">
          {sentences[trouble]}
        </p>
        {trouble === 'profiles-failed' && (
          <Button variant="filled" icon={RetryIcon} onClick={() => void refresh()}>
            Riprova
          </Button>
        )}
        {trouble === 'no-profile' && (
          <Button variant="filled" to="/">
            Crea un profilo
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
          onRefresh={recheck}
          onChanged={async () => {
            // The session is checked before the contexts are read again, one after the other; if
            // the check rejects, refresh is not reached.
            await checkAppState();
            await refresh();
          }}
        />
      )}
      {accountErasureService && (
        <div ref={erasure} className="scroll-mt-4">
          <AccountErasurePanel
            service={accountErasureService}
            accountId={accountId}
            onLogin={() => signInAgain({ services, auth })}
          />
        </div>
      )}
    </main>
  );
}
