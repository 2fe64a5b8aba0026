/*
 * Turns a skill gap record into one of three screens: a message when there is no record, a sample
 * note with an empty state when no job could be compared, or the full set of cards. The full
 * screen runs from overall coverage to missing skills, partial levels and strengths, and ends with
 * the method. The small components below each receive the whole `gap` and pick their own fields,
 * so none of them keeps state or changes the data.
 */
import { counted } from '#core/display/format.ts';
import { FlashIcon, GrowthIcon, MatchIcon, SearchIcon, SkillIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { Remark, Rows, Share } from '../figures/pieces.tsx';
import type { SkillGap } from './skillGap.records.ts';

/**
 * Each entry is spread straight into `StatusPill`, so its fields must be prop names of that
 * component. The keys match the priorities the record accepts; a new priority there needs an entry
 * here too.
 */
const priorities = {
  high: { children: 'Alta', tone: 'red' },
  medium: { children: 'Media', tone: 'amber' },
  low: { children: 'Bassa', tone: 'sky' },
} as const;

export function SkillGapView({ gap }: { gap: SkillGap | null }) {
  // Null is an expected value, not a failure: the analytics record demands a gap on the career
  // path and null on the flash one.
  if (!gap) {
    return (
      <Empty
        icon={FlashIcon}
        title="Il confronto delle competenze Flash non è ancora disponibile. Le competenze della carriera restano separate."
      />
    );
  }
  // Without analysed jobs there is nothing to divide by, so this case leaves before the cards that
  // print shares. The sample note stays, because jobs may have been sampled although none had
  // comparable requirements: 40 sampled and 0 analysed lands here.
  if (gap.analyzed_jobs_count === 0) {
    return (
      <div>
        <SampleNote gap={gap} />
        <Empty
          icon={SearchIcon}
          title="Nessun requisito confrontabile nel campione"
          text="Lo Skill Gap appare solo quando gli annunci contengono requisiti professionali confrontabili."
        />
      </div>
    );
  }
  // Partial levels and strengths drop out when their list is empty, while the missing skills card
  // stays and says so itself. A current level that is null or an empty string falls back to the
  // "not indicated" text, which is why `||` is used there.
  return (
    <div className="flex flex-col gap-4">
      <CoverageCard gap={gap} />
      <SampleNote gap={gap} />
      <MissingCard gap={gap} />
      {gap.level_gaps.length > 0 && (
        <SectionCard
          icon={GrowthIcon}
          title="Livelli parziali"
          text="La competenza esiste, ma il livello richiesto è superiore o non confrontabile"
        >
          <Rows>
            {gap.level_gaps.map((skill) => (
              <li key={skill.name} className="flex items-center justify-between gap-3">
                <div className="min-w-0">
                  <p className="font-semibold wrap-anywhere">{skill.name}</p>
                  <Remark>
                    {skill.current_level || 'Livello non indicato'} → {skill.required_level}
                  </Remark>
                </div>
                <Chip className="shrink-0">
                  {counted(skill.demand_count, 'annuncio', 'annunci')}
                </Chip>
              </li>
            ))}
          </Rows>
        </SectionCard>
      )}
      {gap.strengths.length > 0 && (
        <SectionCard
          icon={StarIcon}
          title="Punti di forza"
          text="Competenze già presenti nei requisiti soddisfatti"
        >
          <Rows>
            {gap.strengths.map(({ name, demand_share }) => (
              <li key={name} className="flex items-center justify-between gap-3">
                <p className="font-semibold wrap-anywhere">{name}</p>
                <Chip tone="green" className="shrink-0">
                  {demand_share}%
                </Chip>
              </li>
            ))}
          </Rows>
        </SectionCard>
      )}
      <Note>
        Metodo: ogni competenza richiesta conta una volta per annuncio. Nessun boost per popolarità,
        pubblicazioni o attività social. I requisiti parziali non vengono trasformati in requisiti
        soddisfatti.
      </Note>
    </div>
  );
}

/**
 * Tells the reader how far the figures reach. A truncated sample has reached its limit, so the
 * text then reads 200 of up to 200 and adds that more jobs exist. The last sentence concerns the
 * lists instead: they can be cut short while the totals still count the whole sample. The explicit
 * `{' '}` pieces keep the sentences apart, as JSX drops line breaks.
 */
function SampleNote({ gap }: { gap: SkillGap }) {
  return (
    <Remark className="px-1">
      Campione dei {gap.sampled_open_jobs_count} annunci Career visibili più recenti, fino a{' '}
      {gap.sample_limit}.{' '}
      {gap.sample_truncated
        ? 'Sono presenti altri annunci oltre il campione.'
        : 'Nessun altro annuncio oltre il campione osservato.'}{' '}
      {gap.lists_truncated &&
        'Le liste mostrano solo i primi risultati; i totali includono tutto il campione.'}
    </Remark>
  );
}

/**
 * The percentage stands for satisfied requirements alone; partial ones get their own counter and
 * do not raise it. With 6 satisfied, 3 partial and 1 missing, the share is 60, not 90.
 */
function CoverageCard({ gap }: { gap: SkillGap }) {
  // `methodology.definition` may be an empty string, hence the `||` fallback below. At most 16
  // current skills become chips, and with none the wrapper has no children, so `empty:hidden`
  // removes it along with its gap.
  const { coverage, methodology, current_skills, analyzed_jobs_count: jobs } = gap;
  return (
    <SectionCard
      icon={MatchIcon}
      title="Copertura dei requisiti"
      text={`${counted(jobs, 'annuncio Career strutturato', 'annunci Career strutturati')} nel campione visibile`}
    >
      <Share
        label="Requisiti già soddisfatti"
        value={gap.market_alignment}
        detail={
          methodology.definition || 'Copertura delle competenze richieste nel campione pertinente'
        }
      />
      <Counters
        className="grid-cols-3"
        items={[
          ['Soddisfatti', coverage.satisfied, 'green'],
          ['Parziali', coverage.partial, 'amber'],
          ['Mancanti', coverage.missing, 'red'],
        ]}
      />
      <div className="flex flex-wrap gap-2 empty:hidden">
        {current_skills.slice(0, 16).map(({ key, name }) => (
          <Chip key={key}>{name}</Chip>
        ))}
      </div>
    </SectionCard>
  );
}

/**
 * An empty list is good news here, so it gets a green note in place of the rows. The mandatory
 * chip tests `> 0` because a bare 0 before `&&` would be printed by React. A null required level
 * simply leaves its chip out.
 */
function MissingCard({ gap }: { gap: SkillGap }) {
  return (
    <SectionCard
      icon={SkillIcon}
      title="Competenze mancanti"
      text="Ricorrenza nel campione Career visibile"
    >
      {gap.missing_skills.length === 0 ? (
        <Note tone="green">Nessun gap rilevante nel campione attuale</Note>
      ) : (
        <Rows>
          {gap.missing_skills.map((skill) => (
            <li key={skill.name}>
              <div className="flex items-start justify-between gap-3">
                <div className="min-w-0">
                  <p className="font-semibold wrap-anywhere">{skill.name}</p>
                  <Remark>{skill.reason}</Remark>
                </div>
                <StatusPill {...priorities[skill.priority]} />
              </div>
              <div className="mt-2 flex flex-wrap gap-1.5">
                <Chip>{skill.demand_share}% del campione</Chip>
                {skill.mandatory_count > 0 && <Chip>Obbligatoria in {skill.mandatory_count}</Chip>}
                {skill.required_level && <Chip>Livello {skill.required_level}</Chip>}
              </div>
            </li>
          ))}
        </Rows>
      )}
    </SectionCard>
  );
}
