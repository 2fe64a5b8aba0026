/*
 * Provides the pieces that show suggested matches: score badge, status pill, page totals and the
 * card in the list. All of them are drawn from the match they are given and hold no state. The
 * card combines the first two and reports a press through onOpen, leaving the opening to its
 * owner. Badge and totals sort scores with the same scoreBandOf, so a match counted as top also
 * wears the top badge.
 */
import { formatDate, formatNumber } from '#core/display/format.ts';
import { formatJobPay } from '#features/jobs/announcement/labels.records.ts';
import { AvatarImage } from '#storage/images/IdentityAvatar.tsx';
import { CheckIcon, GrowthIcon, MatchIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { StatTile } from '#ui/surfaces/StatTile.tsx';
import { shortPathLabels } from '../radar/radarLabels.records.ts';
import { cardButton, PathChip } from '../radar/RadarPieces.tsx';
import {
  counterpartName,
  type MatchStatus,
  matchStatusLabels,
  scoreBandOf,
  type SmartMatch,
} from './match.records.ts';

/**
 * Spread straight into Chip, so the members must be props it takes. The keys have to cover every
 * band scoreBandOf can return.
 */
const bands = {
  perfect: { tone: 'amber', icon: StarIcon },
  good: { tone: 'green', icon: GrowthIcon },
  potential: { tone: 'sky', icon: MatchIcon },
} as const;

/**
 * The number is written twice: the short form is hidden from screen readers, which get the full
 * sentence instead.
 */
export function MatchScoreBadge({ score }: { score: number }) {
  return (
    <Chip {...bands[scoreBandOf(score)]} className="shrink-0">
      <span aria-hidden>{formatNumber(score)}/100</span>
      <span className="sr-only">Punteggio registrato: {formatNumber(score)} su 100</span>
    </Chip>
  );
}

export function MatchStatusPill({ status }: { status: MatchStatus }) {
  // Grey is for 'suggested' alone, and any other status turns green. The check mark is narrower
  // still and appears only for 'matched'.
  const tone = status === 'suggested' ? 'grey' : 'green';
  return (
    <StatusPill tone={tone} icon={status === 'matched' ? CheckIcon : undefined}>
      {matchStatusLabels[status]}
    </StatusPill>
  );
}

/**
 * Counts only the matches handed in, not everything on the server. The tiles overlap: of 5 matches
 * with 2 'matched', 3 are shown as active, and a 'matched' one in the 'perfect' band also counts
 * as a top score.
 */
export function MatchPageSummary({ matches }: { matches: readonly SmartMatch[] }) {
  const started = matches.filter(({ status }) => status === 'matched').length;
  // Follows the band, whereas the tile's label spells out the range as fixed text. Moving the
  // band's limit means changing that label too.
  const best = matches.filter(({ match_score }) => scoreBandOf(match_score) === 'perfect').length;
  return (
    <section aria-label="Riepilogo della pagina">
      <h2 className="mb-2 text-xs text-muted">In questa pagina</h2>
      <div className="grid grid-cols-2 gap-3 md:grid-cols-4">
        <StatTile label="Caricati" value={matches.length} />
        <StatTile label="Punteggio 80–100" value={best} />
        <StatTile label="Attivi" value={matches.length - started} />
        <StatTile label="Proposte avviate" value={started} />
      </div>
    </section>
  );
}

interface SmartMatchCardProps {
  match: SmartMatch;
  isWorker: boolean;
  onOpen(): void;
}

/**
 * The whole card is one button, which is why its inside is built from spans: HTML allows no block
 * elements such as div there.
 */
export function SmartMatchCard({ match, isWorker, onOpen }: SmartMatchCardProps) {
  const { job, opportunity_scope: path } = match;
  const counterpart = counterpartName(match, isWorker);
  // Each side sees first what it is looking for: a worker the job title, a company the
  // counterpart. The other of the two goes into the box below. An empty title still gives the
  // avatar a letter to draw.
  const title = isWorker ? job.title : counterpart;
  return (
    <button
      type="button"
      aria-label={`Apri suggerimento: ${title}`}
      className={cardButton}
      onClick={onOpen}
    >
      <span className="flex w-full items-center gap-3">
        <AvatarImage
          identity={isWorker ? null : match.worker}
          name={title || 'L'}
          label=""
          initialsLimit={1}
          size={44}
        />
        <span className="line-clamp-2 grow text-base font-semibold">{title}</span>
        <MatchScoreBadge score={match.match_score} />
      </span>
      <span className="block w-full grow rounded-md bg-sunken p-3">
        <span className="block truncate font-semibold">{isWorker ? counterpart : job.title}</span>
        <span className="block">{formatJobPay(job)}</span>
        <span className="block truncate text-muted">{job.location}</span>
      </span>
      <span className="flex flex-wrap items-center gap-2">
        <PathChip path={path} label={shortPathLabels[path]} />
        <MatchStatusPill status={match.status} />
      </span>
      <span className="text-xs text-muted">
        Disponibile fino al {formatDate(match.expires_at, 'dateTime')}
      </span>
    </button>
  );
}
