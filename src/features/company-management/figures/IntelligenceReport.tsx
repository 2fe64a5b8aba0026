/*
 * Renders a company intelligence report that has already been read: counts for jobs and
 * applications, the list of jobs, the Radar signals, and notes on what the figures do and don't
 * cover. It holds no state and makes no calls; each block carries a link to the page where its
 * subject is handled. Throughout, an absent figure is worded as unavailable and never printed as
 * zero, and the helpers at the end keep that rule and the block layout in one place.
 */
import type { ReactNode } from 'react';
import { counted, formatDate, formatNumber } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { type CompanyIntelligenceReport, jobStatusLabels } from './intelligence.records.ts';

export function IntelligenceReport({ report }: { report: CompanyIntelligenceReport }) {
  // `signals` can be missing as a whole, in which case a sentence about permissions replaces the
  // Radar counters; a single null inside it only marks that one counter as unavailable. `jobs` may
  // be empty: the sentence then stands alone, because the list renders without children and
  // `empty:hidden` removes it along with its negative margin.
  const { metrics, signal_metrics: signals, job_performance: jobs } = report;
  return (
    <>
      <Block title="Annunci e candidature" link="Apri candidature" to="/Candidature">
        <Counters
          className="grid-cols-2 sm:grid-cols-4"
          items={[
            ['Annunci aperti', figure(metrics.open_jobs)],
            ['Candidature ricevute', figure(metrics.applications)],
            ['Candidature accettate', figure(metrics.accepted_applications)],
            ['Profili salvati consultabili', figure(metrics.saved_workers)],
          ]}
        />
        <p className="text-xs text-muted">
          Le candidature appartengono al periodo scelto. Gli annunci aperti e i profili Radar
          descrivono la situazione attuale. Una candidatura accettata non conferma un'assunzione.
        </p>
      </Block>
      <Block title="I tuoi annunci" link="Apri annunci" to="/Annunci">
        {jobs.length === 0 && <p className="text-muted">Non ci sono annunci di questa azienda.</p>}
        <ul className="-my-2 divide-y divide-line empty:hidden">
          {jobs.map(({ id, title, status, applications, accepted_applications }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-3">
              <div className="min-w-0 grow basis-64">
                <p className="font-semibold wrap-anywhere">{title}</p>
                <p className="text-muted">
                  {counted(applications, 'candidatura', 'candidature')} ·{' '}
                  {counted(accepted_applications, 'accettata', 'accettate')} nel periodo
                </p>
              </div>
              <StatusPill tone={status === 'aperta' ? 'green' : 'grey'}>
                Stato: {jobStatusLabels[status]}
              </StatusPill>
            </li>
          ))}
        </ul>
        {report.jobs_has_more && (
          <p className="text-xs text-muted">
            Qui trovi i 30 annunci più recenti. I conteggi comprendono tutti gli annunci
            dell'azienda.
          </p>
        )}
      </Block>
      <Block title="Segnali e Radar" link="Apri Radar" to="/CompanyRadar">
        {signals ? (
          <Counters
            className="grid-cols-2"
            items={[
              ['Segnali inviati', figure(signals.total)],
              ['Interessi per assunzione', figure(signals.hiring_intent)],
            ]}
          />
        ) : (
          <p className="text-muted">
            I conteggi Radar non sono disponibili con le autorizzazioni attuali. Non sono stati
            considerati i profili che non puoi più consultare.
          </p>
        )}
      </Block>
      <Note title="Dati non ancora disponibili">
        <p>
          Visualizzazioni degli annunci, rapporto tra visite e candidature, assunzioni concluse,
          tempi e tariffe medie non hanno una fonte completa in questa versione. Non mostriamo zero
          al loro posto.
        </p>
        <p className="mt-1">
          I trend di altri settori non vengono ricavati dai punteggi o dai dati privati dei
          lavoratori.
        </p>
      </Note>
      <footer className="text-xs text-muted">
        Aggiornato il {formatDate(report.generated_at, 'dateTime')}. Il periodo è calcolato in UTC.
      </footer>
    </>
  );
}

/**
 * Puts the link in the heading's action slot, so it stays with the title however long the block's
 * content grows. `to` is a path within the app. Being a function declaration, it is hoisted and
 * can stand below the component that uses it.
 */
function Block(props: { title: string; link: string; to: string; children: ReactNode }) {
  const link = (
    <Button size="sm" className="shrink-0" to={props.to}>
      {props.link}
    </Button>
  );
  return (
    <Card as="section" className="flex flex-col gap-3">
      <SectionHeading action={link}>{props.title}</SectionHeading>
      {props.children}
    </Card>
  );
}

/**
 * Tests for null itself and not for a falsy value, because 0 is a real count: 0 goes through
 * formatNumber, while null gives the words in smaller, muted type, so they don't look like a
 * figure. As a const it isn't hoisted, but it is called only during rendering, after the module
 * has been evaluated.
 */
const figure = (value: number | null) =>
  value === null ? (
    <span className="text-sm font-normal text-muted">Non disponibile</span>
  ) : (
    formatNumber(value)
  );
