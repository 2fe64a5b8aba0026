/*
 * Draws the page behind a shared profile link, with a header of its own. The location is parsed
 * into an entry, AliasProfileResolver finds its target through the alias service, and
 * renderProfile then picks the worker or the company view. Both views load on demand, with
 * Suspense covering the wait.
 */
import { Suspense, useRef } from 'react';
import { useLocation } from 'react-router';
import { usePageTitle } from '#app/layout/usePageTitle.ts';
import type { Services } from '#backend/services.records.ts';
import { codeError } from '#core/data/errors.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { notReadyScope } from '#core/identity/scope.ts';
import { Link } from '#ui/commands/Link.tsx';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { lazyView } from '#ui/lazyView.tsx';
import { CodeOnItsWay } from '#ui/states/StatusScreen.tsx';
import { AliasProfileResolver } from './AliasProfileResolver.tsx';
import { parsePublicProfileEntry } from './publicProfileEntry.ts';

/**
 * The feature module exports its component by name, so the loader hands it over as the default.
 * The dynamic import lets a bundler keep it out of this page's code.
 */
const WorkerPublicProfile = lazyView(async () => ({
  default: (await import('#features/worker-profile/WorkerPublicProfile.tsx')).WorkerPublicProfile,
}));
const CompanyPublicProfile = lazyView(async () => ({
  default: (await import('#features/company-profile/CompanyPublicProfile.tsx'))
    .CompanyPublicProfile,
}));

/** A shared link opened outside the application: the profile as everybody may see it. */
export function PublicAliasEntryPage({
  services,
  identityKey,
}: {
  services: Services;
  /**
   * Goes only into the resolver's key, so that another viewer has the alias resolved again.
   */
  identityKey: string;
}) {
  const location = useLocation();
  const page = useRef<HTMLDivElement>(null);
  // usePageTitle expects the ref to be filled when its effect runs, so it sits on the outer div
  // and not on anything inside Suspense.
  usePageTitle(page, location.pathname);
  // The resolver accepts null as its service, so a missing one is stopped here. Thrown while
  // rendering, the error goes to the nearest error boundary.
  if (!services.aliasService) throw codeError('PUBLIC_ALIAS_SERVICE_REQUIRED');

  const renderProfile = (target: ProfileTarget) => {
    // Both views get the anonymous visit and notReadyScope, whatever identityKey says.
    const visit = { anonymous: true, scope: notReadyScope, target } as const;
    return (
      <Suspense fallback={<CodeOnItsWay>Caricamento profilo…</CodeOnItsWay>}>
        {target.context_type === 'worker' ? (
          <WorkerPublicProfile {...visit} profileService={services.workerProfileService} />
        ) : (
          <CompanyPublicProfile
            {...visit}
            profileService={services.companyProfileService}
            mediaService={services.companyMediaService}
          />
        )}
      </Suspense>
    );
  };

  return (
    <div ref={page} className="min-h-dvh bg-page">
      <header className="quillorant-native-safe-top border-b border-line bg-surface">
        <nav className="mx-auto flex max-w-5xl items-center justify-between px-4">
          <Link to="/" className="flex min-h-12 items-center gap-2 text-lg font-bold">
            <BrandMark className="size-6" />
            Quillorant
          </Link>
          <Link to="/download" className="flex min-h-11 items-center font-semibold text-accent">
            Scopri l’app
          </Link>
        </nav>
      </header>
      <AliasProfileResolver
        entry={parsePublicProfileEntry(location)}
        service={services.aliasService}
        identityKey={identityKey}
        renderProfile={renderProfile}
      />
    </div>
  );
}
