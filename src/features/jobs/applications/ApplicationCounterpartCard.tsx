import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { PersonIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import {
  applicationCounterpart,
  applicationProfilePath,
  applicationRoleLabel,
} from './application.records.ts';
import type { JobApplication } from './jobApplication.records.ts';
import { ApplicationAvatar, ApplicationStatusBadge, SummaryChips } from './pieces.tsx';

interface ApplicationCounterpartCardProps {
  app: JobApplication;
  onProfile?(path: string): void;
}

export function ApplicationCounterpartCard({ app, onProfile }: ApplicationCounterpartCardProps) {
  const who = applicationCounterpart(app);
  const { role, skills, value_proposition } = who.professional_summary ?? {};
  const path = applicationProfilePath(who);
  const isCandidate = app.actor_is_job_owner && who.context_type === 'worker';
  return (
    <Card as="section" className={cx('flex flex-col gap-4', isCandidate && 'ring-2 ring-accent')}>
      <div className="flex items-center justify-between gap-3">
        <p className="text-xs font-semibold text-muted">{applicationRoleLabel(app)}</p>
        <ApplicationStatusBadge status={app.status} />
      </div>
      <div className="flex items-center gap-3">
        <ApplicationAvatar who={who} size={54} />
        <div className="min-w-0">
          <h2 className="truncate text-lg font-semibold">
            {who.name || 'Profilo non disponibile'}
          </h2>
          <p className="text-muted wrap-anywhere">
            {[role || who.label, who.alias && `@${who.alias}`].filter(Boolean).join(' · ')}
          </p>
        </div>
      </div>
      {path && onProfile && (
        <Button variant="outline" icon={PersonIcon} onClick={() => onProfile(path)}>
          Visualizza profilo completo
        </Button>
      )}
      <SummaryChips who={who} />
      {skills && skills.length > 0 && (
        <div className="flex flex-wrap gap-1.5">
          <h3 className="w-full text-xs text-muted">Competenze in evidenza</h3>
          {skills.map((skill) => (
            <Chip key={skill} tone="sky">
              {skill}
            </Chip>
          ))}
        </div>
      )}
      {value_proposition && <p className="text-muted wrap-anywhere">{value_proposition}</p>}
      {app.message && (
        <div className="rounded-md bg-sunken p-3">
          <h3 className="text-xs text-muted">
            {app.application_type === 'job_offer'
              ? 'Messaggio dell’azienda'
              : 'Nota di candidatura'}
          </h3>
          <p className="whitespace-pre-line wrap-anywhere">{app.message}</p>
        </div>
      )}
    </Card>
  );
}
