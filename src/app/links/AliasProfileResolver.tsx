/*
 * Turns a parsed address into a profile on screen. An entry that already has its target is
 * rendered directly; one with an alias goes to ResolvedAlias, which asks the service and shows the
 * loading screen, the profile or the failure. A retry raises the attempt counter in the outer
 * component, which remounts the inner one through its key.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import type { PublicAlias } from '#core/identity/alias.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { OfflineIcon, PersonIcon } from '#ui/icons.ts';
import { StatusScreen } from '#ui/states/StatusScreen.tsx';
import {
  type AliasService,
  isMissingProfile,
  type PublicProfileEntry,
  resolveAlias,
} from './publicProfileEntry.ts';

interface ProfileRendering {
  service: AliasService | null;
  renderProfile(target: ProfileTarget): ReactNode;
}

/** Shows the profile that an address names, once its alias has been resolved for this viewer. */
export function AliasProfileResolver({
  entry,
  identityKey,
  ...rendering
}: ProfileRendering & { entry: PublicProfileEntry | null; identityKey: string }) {
  const [attempt, setAttempt] = useState(0);
  // Without onRetry the screen has no button: there is no alias to ask for again.
  if (!entry) return <ProfileNotShown missing />;
  if ('target' in entry) return rendering.renderProfile(entry.target);
  // A new viewer, alias or attempt mounts a fresh ResolvedAlias with no outcome, so an earlier
  // profile never shows while the next one loads. JSON.stringify keeps the parts apart, where
  // plain joining would make "a" + "bc" equal to "ab" + "c".
  return (
    <ResolvedAlias
      key={JSON.stringify([identityKey, entry.alias, entry.companyOnly, attempt])}
      alias={entry.alias}
      companyOnly={entry.companyOnly}
      onRetry={() => setAttempt(attempt + 1)}
      {...rendering}
    />
  );
}

function ResolvedAlias({
  alias,
  companyOnly,
  service,
  renderProfile,
  onRetry,
}: PublicAlias & ProfileRendering & { onRetry(): void }) {
  const [outcome, setOutcome] = useState<{ target: ProfileTarget } | { error: unknown }>();
  useEffect(() => {
    // Cleared on unmount or when the inputs change, so a slow answer to an old request cannot
    // replace a newer one.
    let shown = true;
    const settle = (result: NonNullable<typeof outcome>) => shown && setOutcome(result);
    resolveAlias(service, { alias, companyOnly }).then(
      (target) => settle({ target }),
      (error: unknown) => settle({ error }),
    );
    return () => {
      shown = false;
    };
  }, [service, alias, companyOnly]);

  const error = outcome && 'error' in outcome ? outcome.error : null;
  const isMissing = isMissingProfile(error);
  const hasFailed = error !== null && !isMissing;
  // Stays above the early returns because hooks must run in the same order on every render. The
  // flag is off while loading and for a missing profile.
  useNetworkBack(hasFailed, onRetry);

  if (!outcome) return <StatusScreen logoOnly>Caricamento profilo…</StatusScreen>;
  if ('target' in outcome) return renderProfile(outcome.target);
  return <ProfileNotShown missing={isMissing} onRetry={onRetry} />;
}

function ProfileNotShown({ missing, onRetry }: { missing: boolean; onRetry?: () => void }) {
  // Read at render and used only when the profile is not known to be missing.
  const failure = navigator.onLine
    ? 'Il servizio non ha risposto. Il profilo potrebbe esistere: riprova tra poco.'
    : offlineText;
  // The failure also carries the ready mark that usePageScroll passes on as its readySelector.
  return (
    <section role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={missing ? PersonIcon : OfflineIcon}
        title={missing ? 'Profilo non disponibile' : 'Profilo non caricato'}
        text={missing ? 'L’alias non esiste oppure il profilo non è pubblico.' : failure}
        action={
          onRetry && (
            <Button data-retry onClick={onRetry}>
              Riprova profilo
            </Button>
          )
        }
      />
    </section>
  );
}
