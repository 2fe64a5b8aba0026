/*
 * Shows a worker how their skills compare with announcements, or a refusal when there is no owner
 * to read for. Comparison takes its data and actions from useSkillMatching and chooses between a
 * fresh report, a saved copy, an error and a loading state. A fresh report wins over a saved one.
 * The saved one can be read but not acted on, while the refresh button stays outside the disabled
 * area so that a retry remains possible.
 */
import { useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { ErrorIcon, OfflineIcon, PrivateIcon, RetryIcon } from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { ownerOf } from '../figures/figures.records.ts';
import { DeclaredSkills, SkillComparisonView } from './SkillComparisonView.tsx';
import { SkillMatchingIntro } from './SkillMatchingIntro.tsx';
import { type SkillMatchingRuntime, useSkillMatching } from './useSkillMatching.ts';

/**
 * 'skills' is the value that Comparison tests for; anything else shows the comparison view.
 */
const tabs = [
  { value: 'comparison', label: 'Confronto con gli annunci' },
  { value: 'skills', label: 'Le tue competenze' },
];

/**
 * The check for an owner sits in its own component because Comparison calls hooks that need one,
 * and hooks cannot be called conditionally.
 */
export default function SkillMatchingPage({ runtime }: { runtime: SkillMatchingRuntime }) {
  const owner = ownerOf(runtime);
  if (owner) return <Comparison runtime={runtime} owner={owner} />;
  return (
    <section role="alert" data-persistent-page-ready="true" data-ui-navigation-ready="true">
      <Empty
        isPage
        icon={PrivateIcon}
        title="Skill Matching"
        text="Attiva il tuo profilo lavoratore per confrontare le tue competenze. I profili di altre persone restano riservati."
      />
    </section>
  );
}

function Comparison({ runtime, owner }: { runtime: SkillMatchingRuntime; owner: Acting }) {
  const matching = useSkillMatching(runtime, owner);
  const isOnline = useOnline();
  const { data, cached, isShown, hasFailed, isReading, onEdit, onExplore } = matching;
  const [tab, setTab] = useState('comparison');
  const report = data ?? cached;
  // True only while no fresh report exists. When one arrives the amber note disappears and the
  // controls come alive in the same render.
  const isSaved = !data && cached !== null;
  // Settled means that there is something to show, be it a report or a failure. A refresh with a
  // report on screen therefore does not bring the skeletons back.
  const isSettled = report !== null || hasFailed;
  // Both components take the same props, so one element below serves either. The tabs are disabled
  // without fresh data, so a saved copy stays in the view that was last chosen.
  const View = tab === 'skills' ? DeclaredSkills : SkillComparisonView;

  // A disabled fieldset switches off the native form controls inside it, which keeps a saved or
  // hidden report from being acted on; canAct in useSkillMatching checks again at the press. The
  // note is a quiet status while the saved copy is being verified and an alert after a failure.
  // Without a report, a failure gets its own retry button, and its text depends on whether the
  // device is online.
  return (
    <Page isReady={isSettled}>
      <SkillMatchingIntro />
      <div className="flex items-center gap-1">
        <Segmented
          label="Confronto delle competenze"
          value={tab}
          onValueChange={setTab}
          items={tabs}
          disabled={!data || !isShown}
          className="grow max-sm:grid-cols-[auto_auto] max-sm:*:px-1 max-sm:*:text-xs max-sm:*:tracking-tight"
        />
        <IconButton
          icon={RetryIcon}
          label="Aggiorna confronto"
          busy={isReading}
          disabled={!isShown}
          onClick={matching.refresh}
        />
      </div>

      {isSaved && (
        <Note tone="amber" icon={OfflineIcon} role={hasFailed ? 'alert' : 'status'}>
          Dati salvati su questo dispositivo, in sola lettura.{' '}
          {isReading
            ? 'Verifica dei dati aggiornati…'
            : 'Aggiornamento non disponibile. Puoi riprovare.'}
        </Note>
      )}
      {report && (
        <fieldset
          aria-label={isSaved ? 'Confronto salvato' : 'Confronto attuale'}
          disabled={isSaved || !isShown}
          className="flex min-w-0 flex-col gap-4"
        >
          <View report={report} onEdit={onEdit} onExplore={onExplore} />
        </fieldset>
      )}
      {!report && hasFailed && (
        <section role="alert">
          <Empty
            icon={ErrorIcon}
            title="Confronto non disponibile"
            text={
              isOnline
                ? 'Non è stato possibile verificare i dati del profilo attivo. Premi Aggiorna confronto per riprovare.'
                : offlineText
            }
            action={
              <Button data-retry busy={isReading} disabled={!isShown} onClick={matching.refresh}>
                Aggiorna confronto
              </Button>
            }
          />
        </section>
      )}
      {!isSettled && (
        <Loading label="Caricamento delle competenze e dei requisiti…" className="grid gap-4">
          <Skeleton className="h-60" />
          <Skeleton className="h-80" />
        </Loading>
      )}
    </Page>
  );
}
