import { Chip } from '#ui/marks/Chip.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { JobConditionsSummary } from '../cards/JobConditionsSummary.tsx';
import {
  applicationCounterpart,
  applicationHistoryReason,
  applicationPathLabel,
  applicationPayLabel,
  applicationTypeLabel,
  formatApplicationDate,
} from './application.records.ts';
import type { ApplicationIdentity, JobApplication } from './jobApplication.records.ts';
import { ApplicationAvatar, ApplicationStatusBadge, CardButton, SummaryChips } from './pieces.tsx';

interface Shown {
  app: JobApplication;
  who: ApplicationIdentity;
  name: string;
  title: string;
  date: string;
}

const joined = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' · ');

export function ApplicationCard({ app, onOpen }: { app: JobApplication; onOpen(): void }) {
  const who = applicationCounterpart(app);
  const kind = applicationTypeLabel(app).toLowerCase();
  const label = `Apri ${kind} di ${who.name || 'profilo non disponibile'} per ${app.job.title || 'opportunità non disponibile'}`;
  const Current = app.direction === 'received' ? Received : Sent;
  const Layout = app.is_historical ? Historical : Current;
  return (
    <Card as="article" className="relative flex flex-col gap-3">
      <Layout
        {...{ app, who }}
        name={who.name || 'Profilo non disponibile'}
        title={app.job.title || 'Opportunità non disponibile'}
        date={formatApplicationDate(app.created_date)}
      />
      {app.changed_job && (
        <Chip tone="amber" className="self-start">
          Annuncio cambiato dopo l’accettazione
        </Chip>
      )}
      <CardButton label={label} onClick={onOpen} />
    </Card>
  );
}

function Historical({ app, who, name, title, date }: Shown) {
  return (
    <>
      <div className="flex items-center gap-3">
        <ApplicationAvatar who={who} size={36} />
        <div className="min-w-0 grow">
          <h2 className="truncate font-semibold">{title}</h2>
          <p className="truncate text-muted">{name}</p>
        </div>
        <ApplicationStatusBadge status={app.status} />
      </div>
      <p className="flex justify-between gap-3 text-xs text-muted">
        <span>{applicationHistoryReason(app)}</span>
        <span className="shrink-0">{date || 'Data non disponibile'}</span>
      </p>
    </>
  );
}

function Received({ app, who, name, title, date }: Shown) {
  const summary = who.professional_summary;
  return (
    <>
      <div className="flex items-center gap-3">
        <ApplicationAvatar who={who} size={44} />
        <div className="min-w-0 grow">
          <h2 className="truncate text-base font-semibold">{name}</h2>
          <p className="truncate text-muted">
            {summary?.role || who.label || 'Profilo professionale'}
          </p>
        </div>
        <ApplicationStatusBadge status={app.status} />
      </div>
      <SummaryChips who={who}>
        {summary?.skills?.slice(0, 2).map((skill) => (
          <Chip key={skill}>{skill}</Chip>
        ))}
      </SummaryChips>
      <div className="rounded-md bg-sunken p-3">
        <p className="text-xs text-muted">Opportunità</p>
        <p className="font-semibold wrap-anywhere">{title}</p>
        <p className="text-xs text-muted wrap-anywhere">{joined(app.job.location, date)}</p>
      </div>
      <JobConditionsSummary job={app.job} compact />
    </>
  );
}

function Sent({ app, who, name, title, date }: Shown) {
  return (
    <>
      <div className="flex items-center justify-between gap-3">
        <p className="text-xs font-semibold text-accent">{applicationPathLabel(app)}</p>
        <ApplicationStatusBadge status={app.status} />
      </div>
      <div>
        <h2 className="text-base font-semibold wrap-anywhere">{title}</h2>
        <p className="text-muted wrap-anywhere">
          {joined(app.job.location, applicationPayLabel(app.job))}
        </p>
      </div>
      <JobConditionsSummary job={app.job} compact />
      <div className="flex items-center gap-2 border-t border-line pt-3">
        <ApplicationAvatar who={who} size={28} />
        <p className="min-w-0 grow truncate font-semibold">{name}</p>
        <p className="shrink-0 text-xs text-muted">{joined('Inviata', date)}</p>
      </div>
    </>
  );
}
