/*
 * Picks one of five small drawings by feature key and lays it out in a grid of two columns. Each
 * drawing is a set of tiles built from the same few shapes, with texts and numbers written into
 * the code. Nothing is loaded or kept in state, so a drawing looks the same at each render.
 */
import type { ComponentType, ReactNode } from 'react';
import { Chip } from '#ui/marks/Chip.tsx';
import { cx } from '#ui/cx.ts';
import { FlashIcon, SuccessIcon, SwitchIdentityIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { type Tone, tinted } from '#ui/tones.ts';
import type { FeatureKey } from './featureTour.ts';

/** Drawings of what the application offers; nothing in them belongs to the account. */
export function FeaturePreview({ feature }: { feature: FeatureKey }) {
  // The capital letter matters: JSX takes a lower-case name for an HTML tag instead of a
  // component.
  const Drawing = drawings[feature];
  // Hidden from assistive technology as a whole, since the sample texts would otherwise be read
  // out as if they were real content.
  return (
    <div aria-hidden className="grid grid-cols-2 gap-2">
      <Drawing />
    </div>
  );
}

/**
 * The record type demands a drawing for each FeatureKey, so a new key does not compile without
 * one. The functions stand further down but are hoisted, so they can be named here already.
 */
const drawings: Record<FeatureKey, ComponentType> = {
  feed: FeedPreview,
  work: WorkPreview,
  ai: MatchingPreview,
  network: NetworkPreview,
  agreements: AgreementsPreview,
};

interface FeatureTileProps {
  title: string;
  subtitle: string;
  /** Spans both columns. */
  wide?: boolean;
  children: ReactNode;
}

/**
 * min-w-0 lets the tile shrink below the width of its text, without which truncate could not cut a
 * long title. Narrow tiles get a minimum height for their content, while a wide one has its row to
 * itself and is as high as it needs.
 */
function FeatureTile({ title, subtitle, wide, children }: FeatureTileProps) {
  return (
    <div
      className={cx('flex min-w-0 flex-col gap-2 rounded-md bg-sunken p-3', wide && 'col-span-2')}
    >
      <div>
        <p className="truncate text-2xs font-semibold text-accent uppercase">{title}</p>
        <p className="truncate text-xs font-semibold">{subtitle}</p>
      </div>
      <div className={cx('flex grow flex-col justify-center gap-1.5', !wide && 'min-h-14')}>
        {children}
      </div>
    </div>
  );
}

/**
 * A stand of text without words. The width is any CSS length, and a percentage is taken from the
 * parent. The span must be a block for its height and width to apply.
 */
const Line = ({ width }: { width: string }) => (
  <span className="block h-1.5 rounded-full bg-field/30" style={{ width }} />
);

/**
 * The percentage goes straight into the style without being clamped, so callers keep it between 0
 * and 100: 68 fills 68% of the track.
 */
const Bar = ({ percent }: { percent: number }) => (
  <span className="block h-1.5 rounded-full bg-field/30">
    <span className="block h-full rounded-full bg-accent" style={{ width: `${percent}%` }} />
  </span>
);

/**
 * The disc must not shrink, or the line beside it would squeeze it into an oval on a narrow
 * screen.
 */
const Row = ({ tone = 'sky' }: { tone?: Tone }) => (
  <span className="flex items-center gap-2">
    <span className={cx('size-5 shrink-0 rounded-full', tinted[tone])} />
    <Line width="70%" />
  </span>
);

const Good = () => <SuccessIcon className="size-4 shrink-0 text-green-ink" />;

function FeedPreview() {
  // A fragment and not a box: the tiles have to be direct children of the grid for col-span-2 to
  // work. Two narrow tiles fill the first row and the wide one takes the second, as in the other
  // drawings.
  return (
    <>
      <FeatureTile title="Post" subtitle="Progressi">
        <Row />
        <Line width="100%" />
        <Line width="60%" />
      </FeatureTile>
      <FeatureTile title="Stories" subtitle="Rapide">
        <span className="flex gap-1.5">
          {(['sky', 'violet', 'cyan'] as const).map((tone) => (
            <span key={tone} className={cx('h-14 grow rounded-sm', tinted[tone])} />
          ))}
        </span>
      </FeatureTile>
      <FeatureTile title="Flash" subtitle="Lavori urgenti" wide>
        <span className="flex items-center justify-between gap-2 text-xs font-semibold">
          Video editor urgente
          <StatusPill tone="amber">2h</StatusPill>
        </span>
        <Bar percent={68} />
      </FeatureTile>
    </>
  );
}

/**
 * The jobs and scores serve as React keys too, so the values within a list must differ. The fixed
 * column of 2rem for the figures keeps the bars equally long, so 92, 84 and 77 can be compared by
 * eye.
 */
function WorkPreview() {
  return (
    <>
      <FeatureTile title="Lavoro" subtitle="Opportunità">
        {['UI Designer', 'Social'].map((job) => (
          <span key={job} className="rounded-sm bg-surface px-2 py-1 text-xs">
            {job}
          </span>
        ))}
      </FeatureTile>
      <FeatureTile title="Radar" subtitle="Vicino a te">
        <span className="relative mx-auto flex size-14 items-center justify-center rounded-full border border-accent">
          <span className="size-7 rounded-full border border-accent" />
          <FlashIcon className="absolute -top-1 -right-1 size-4 text-accent" />
        </span>
      </FeatureTile>
      <FeatureTile title="Skill Match" subtitle="Compatibilità" wide>
        {[92, 84, 77].map((score) => (
          <span key={score} className="grid grid-cols-[1fr_2rem] items-center gap-2 text-2xs">
            <Bar percent={score} />
            {score}%
          </span>
        ))}
      </FeatureTile>
    </>
  );
}

/**
 * The columns take their height as a share of the h-14 box, which is 3.5rem: 100 fills it and 35
 * reaches 1.225rem. They stand on a common base through items-end, and the heights double as keys.
 */
function MatchingPreview() {
  return (
    <>
      <FeatureTile title="SmartMatch" subtitle="Affinità">
        {['Competenze', 'Esperienze'].map((row) => (
          <span key={row} className="flex items-center justify-between text-xs">
            {row}
            <Good />
          </span>
        ))}
      </FeatureTile>
      <FeatureTile title="Signal AI" subtitle="Segnali">
        <span className="flex flex-wrap gap-1 text-2xs">
          {['Intent', 'Skills', 'Radar', 'Context'].map((signal) => (
            <span key={signal} className="rounded-full bg-surface px-2 py-0.5">
              {signal}
            </span>
          ))}
        </span>
      </FeatureTile>
      <FeatureTile title="Insights" subtitle="Intelligence" wide>
        <span className="flex h-14 items-end gap-2">
          {[35, 55, 75, 100].map((height) => (
            <span
              key={height}
              className="grow rounded-sm bg-accent"
              style={{ height: `${height}%` }}
            />
          ))}
        </span>
      </FeatureTile>
    </>
  );
}

/**
 * The tile's body is a flex column, so self-start and self-end are enough to set the two chat
 * bubbles on opposite sides. The three rows differ in tone alone, the first taking the default
 * sky.
 */
function NetworkPreview() {
  return (
    <>
      <FeatureTile title="Chat" subtitle="Conversazioni">
        <span className="self-start rounded-md bg-surface px-2 py-1 text-2xs">Ci sentiamo?</span>
        <span className="self-end rounded-md bg-accent px-2 py-1 text-2xs text-on-accent">
          Volentieri.
        </span>
      </FeatureTile>
      <FeatureTile title="Network" subtitle="Connessioni">
        <Row />
        <Row tone="violet" />
        <Row tone="cyan" />
      </FeatureTile>
      <FeatureTile title="Dual persona" subtitle="Persona + azienda" wide>
        <span className="flex items-center justify-center gap-3">
          <Chip tone="sky">Persona</Chip>
          <SwitchIdentityIcon className="size-4 text-muted" />
          <Chip tone="violet">Azienda</Chip>
        </span>
      </FeatureTile>
    </>
  );
}

/**
 * The tiles tell one story in reading order: an application sent, its acceptance, and the
 * agreement that follows in the wide tile.
 */
function AgreementsPreview() {
  return (
    <>
      <FeatureTile title="Candidatura" subtitle="Inviata">
        <Row />
        <Line width="100%" />
      </FeatureTile>
      <FeatureTile title="Risposta" subtitle="Accettata">
        <span
          className={cx(
            'mx-auto flex size-12 items-center justify-center rounded-full',
            tinted.green,
          )}
        >
          <SuccessIcon />
        </span>
      </FeatureTile>
      <FeatureTile title="Accordo" subtitle="Pronto da firmare" wide>
        <span className="text-xs font-semibold">Collaborazione confermata</span>
        <span className="text-xs text-muted">Stato: in corso</span>
      </FeatureTile>
    </>
  );
}
