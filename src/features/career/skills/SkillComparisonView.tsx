/*
 * Draws two views of one skill report: the comparison with job announcements and the list of
 * declared skills. Both accept the same props, which lets SkillMatchingPage swap one for the other
 * without knowing which it shows. Nothing here reads data or keeps state; presses go back through
 * onEdit and onExplore. Rows use the skill name as their React key, which works because the report
 * rule refuses a name that repeats within a list.
 */
import type { ReactNode } from 'react';
import { counted } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { EditIcon, GrowthIcon, MatchIcon, SearchIcon, SkillIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { Counters } from '#ui/surfaces/Counters.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import { Remark, Rows } from '../figures/pieces.tsx';
import type { SkillMatchingReport } from './skillMatching.records.ts';

/**
 * Shared by both exported views so that they stay interchangeable, even though DeclaredSkills has
 * no use for onExplore.
 */
interface ViewProps {
  report: SkillMatchingReport;
  onEdit(): void;
  onExplore(skill: string): void;
}

/**
 * The test is `||` and not `??` because the report rule admits an empty level as well as null, and
 * both should read as not stated.
 */
const levelOf = (level: string | null) => level || 'Livello non indicato';
const compared = (jobs: number) => counted(jobs, 'annuncio confrontato', 'annunci confrontati');
/**
 * One element serves both cards, which is possible because it depends on no props.
 */
const nothing = <p className="text-muted">Nessun elemento da mostrare nel campione attuale.</p>;

/**
 * The action follows the kind of row. Missing skills and strengths lead to a search for their
 * name, while a gap leads to the profile, since that skill is already declared and just its level
 * differs.
 */
export function SkillComparisonView({ report, onEdit, onExplore }: ViewProps) {
  const { missing, gaps, strengths } = report;
  const search = (name: string) => (
    <Chip icon={SearchIcon} onClick={() => onExplore(name)}>
      Cerca annunci con “{name}”
    </Chip>
  );
  // Built once and reused for each gap, because editing takes no skill name, whereas `search`
  // makes a chip for each name.
  const edit = (
    <Chip icon={EditIcon} onClick={onEdit}>
      Controlla il livello nel profilo
    </Chip>
  );
  // Missing skills and gaps share a card, so the placeholder appears only when both are empty:
  // none missing and two gaps still gives two rows. React scopes keys to each mapped array, so a
  // name found in both lists does not clash.
  return (
    <>
      <Sample report={report} />
      <SectionCard icon={GrowthIcon} title="Competenze da aggiungere o approfondire">
        {missing.length + gaps.length === 0 ? (
          nothing
        ) : (
          <Rows>
            {missing.map(({ name, reason, level }) => (
              <SkillRow key={name} name={name} action={search(name)}>
                <Remark>{reason}</Remark>
                <Remark>Livello richiesto: {levelOf(level)}</Remark>
              </SkillRow>
            ))}
            {gaps.map(({ name, current, required, count }) => (
              <SkillRow key={name} name={name} action={edit}>
                <Remark>
                  Dichiarato: {levelOf(current)} · richiesto nel campione: {levelOf(required)}
                </Remark>
                <Remark>Presente in {compared(count)}.</Remark>
              </SkillRow>
            ))}
          </Rows>
        )}
      </SectionCard>
      <SectionCard icon={StarIcon} title="Competenze già presenti nel confronto">
        {strengths.length === 0 ? (
          nothing
        ) : (
          <Rows>
            {strengths.map(({ name, count }) => (
              <SkillRow key={name} name={name} action={search(name)}>
                <Remark>
                  Richiesta in {compared(count)}. Il livello resta una tua dichiarazione.
                </Remark>
              </SkillRow>
            ))}
          </Rows>
        )}
        <Remark>
          La ricerca si apre solo dopo il tuo tocco. I risultati possono citare la parola nel titolo
          o nel testo: non sono una graduatoria di compatibilità.
        </Remark>
      </SectionCard>
    </>
  );
}

/**
 * Explains how much was compared before the lists are read. The two truncation flags are separate:
 * one is about announcements beyond the sample, the other about the lists below, and both
 * sentences may appear. When coverage.total is 0 a sentence replaces the counters, because three
 * zeros could be taken for a verdict on the person. Otherwise the counters add up to the total,
 * for instance 5, 2 and 3 for 10.
 */
function Sample({ report: { sample, coverage } }: Pick<ViewProps, 'report'>) {
  return (
    <SectionCard
      icon={MatchIcon}
      aria-label="Campione confrontato"
      title="Confronto con gli annunci Carriera"
    >
      <p className="text-pretty">
        {counted(sample.jobs, 'annuncio visibile', 'annunci visibili')} nel campione più recente,
        fino a 200. {counted(sample.analyzed, 'contiene', 'contengono')} requisiti confrontabili.
        {sample.truncated && ' Ci sono altri annunci oltre il campione.'}
        {sample.lists_truncated && ' Le liste mostrano solo i primi risultati.'}
      </p>
      {coverage.total === 0 ? (
        <p className="text-muted">
          Nessun requisito confrontabile nel campione. Non è una valutazione delle tue capacità.
        </p>
      ) : (
        <Counters
          className="grid-cols-3"
          items={[
            ['Dichiarati', coverage.satisfied, 'green'],
            ['Da approfondire', coverage.partial, 'amber'],
            ['Non indicati', coverage.missing],
          ]}
        />
      )}
      <Remark>
        Si confrontano nomi e livelli dichiarati. Una competenza non indicata non significa che tu
        non la possieda. I Lavori Flash non vengono confrontati con le competenze della carriera.
      </Remark>
    </SectionCard>
  );
}

/**
 * On narrow screens the text takes the full width and pushes the action onto its own line. A name
 * may have 120 characters without a space, so it is allowed to break anywhere instead of widening
 * the row.
 */
function SkillRow(props: { name: string; action: ReactNode; children: ReactNode }) {
  return (
    <li className="flex flex-wrap items-center justify-between gap-2">
      <div className="min-w-0 max-sm:w-full">
        <h3 className="font-semibold wrap-anywhere">{props.name}</h3>
        {props.children}
      </div>
      {props.action}
    </li>
  );
}

/**
 * Lists what the worker declared, whether or not an announcement asks for it. The button stays
 * outside the empty check, so a worker with no skills yet can still go and add one.
 */
export function DeclaredSkills({ report: { skills }, onEdit }: ViewProps) {
  return (
    <SectionCard
      icon={SkillIcon}
      aria-label="Le tue competenze"
      title="Le tue competenze dichiarate"
    >
      <Remark>
        Queste informazioni sono visibili qui solo al proprietario del profilo. La condivisione con
        altri dipende dalle tue scelte di privacy.
      </Remark>
      {skills.length === 0 ? (
        <p>Non hai ancora indicato competenze. Puoi aggiungerle nel tuo profilo.</p>
      ) : (
        <Rows>
          {skills.map(({ name, level }) => (
            <li key={name} className="flex items-center justify-between gap-3">
              <span className="font-semibold wrap-anywhere">{name}</span>
              <Chip className="shrink-0">{levelOf(level)}</Chip>
            </li>
          ))}
        </Rows>
      )}
      <Button icon={EditIcon} onClick={onEdit} className="sm:self-start">
        Gestisci competenze nel profilo
      </Button>
    </SectionCard>
  );
}
