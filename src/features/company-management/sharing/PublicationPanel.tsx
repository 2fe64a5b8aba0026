/*
 * Renders the showcase and content part of the sharing settings over one form of audiences keyed
 * by section. Each showcase section gets a card whose buttons write public or private into the
 * form, while the content sections share one card that can lift all their remaining restrictions
 * at once. The panel holds no state of its own: it reads form.values, reports edits through
 * form.change and leaves saving to its surroundings. Whether a card is hidden comes in separately,
 * because a public audience alone doesn't make a section visible.
 */
import type { CompanyCardKey } from '#features/company-profile/sections/layout.records.ts';
import { VisibilityInfoCard } from '#features/profile/sharing/SectionVisibilitySelector.tsx';
import { Button } from '#ui/commands/Button.tsx';
import type { KeptFormState } from '#ui/forms/useKeptForm.ts';
import { NewsIcon, PublicIcon } from '#ui/icons.ts';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  audienceLabel,
  sectionsOf,
  type SharingChoices,
  type SharingSection,
} from './sharing.records.ts';

interface PanelProps {
  /**
   * The single source for what is shown and edited here; values holds the current choice of each
   * section, and changes tells whether anything is still pending.
   */
  form: KeptFormState<SharingChoices>;
  hiddenCards: readonly CompanyCardKey[];
  onPersonalize(): void;
}

export function PublicationPanel(props: PanelProps) {
  return (
    <>
      <VisibilityInfoCard icon={PublicIcon} title="La tua vetrina professionale">
        <p>
          Nome, logo, copertina e presentazione identificano l’azienda. Qui scegli quali sezioni
          aggiuntive pubblicare. Le scelte precedenti restano valide finché non le cambi e salvi.
        </p>
      </VisibilityInfoCard>
      {sectionsOf('showcase').map((section) => (
        <ShowcaseCard key={section.key} section={section} {...props} />
      ))}
      <ContentCard form={props.form} />
    </>
  );
}

/**
 * An audience of followers comes from an earlier choice, as no button here sets it. Such a section
 * shows its label in a grey pill and offers both buttons, so it can go either way, whereas public
 * offers only withdrawal and private only publication.
 */
function ShowcaseCard(props: PanelProps & { section: SharingSection }) {
  const { form, hiddenCards, onPersonalize } = props;
  const { key, label, description, card } = props.section;
  const audience = form.values[key];
  // The card is optional on a section, so it is compared one by one; a section without a card
  // matches nothing and counts as not hidden.
  const isHidden = hiddenCards.some((one) => one === card);
  // Counts pending edits of the whole form, not just of this section: one unsaved change anywhere
  // disables the way to the layout on every hidden card, and the amber text then explains why.
  const hasChanges = Object.keys(form.changes).length > 0;
  // Used only when the audience is public. A public but hidden section thus reads as hidden with a
  // grey pill, and green needs both conditions.
  const whenPublic = isHidden ? 'Nascosta dalla vetrina' : 'Visibile nel profilo';
  return (
    <section
      aria-label={label}
      className="flex flex-col gap-1 rounded-lg border border-line bg-surface p-3"
    >
      <div className="flex items-center justify-between gap-2">
        <h3 className="font-semibold">{label}</h3>
        <StatusPill tone={audience === 'public' && !isHidden ? 'green' : 'grey'}>
          {audience === 'public' ? whenPublic : audienceLabel(audience)}
        </StatusPill>
      </div>
      <p className="text-muted">{description}</p>
      {isHidden && (
        <p className="text-xs text-amber-ink">
          Questa scheda è nascosta dalla disposizione del profilo. Puoi mostrarla da Personalizza.
          {hasChanges && ' Salva o chiudi prima le modifiche alla pubblicazione.'}
        </p>
      )}
      <div className="mt-2 flex flex-wrap gap-2">
        {isHidden && (
          <Button size="sm" variant="outline" disabled={hasChanges} onClick={onPersonalize}>
            Personalizza
          </Button>
        )}
        {audience !== 'public' && (
          <Button
            size="sm"
            aria-label={`Pubblica ${label}`}
            onClick={() => form.change({ [key]: 'public' })}
          >
            Pubblica
          </Button>
        )}
        {audience !== 'private' && (
          <Button
            size="sm"
            variant="outline"
            aria-label={`Ritira ${label} dalla vetrina`}
            onClick={() => form.change({ [key]: 'private' })}
          >
            Ritira dalla vetrina
          </Button>
        )}
      </div>
    </section>
  );
}

function ContentCard({ form }: Pick<PanelProps, 'form'>) {
  // A company with nothing stored starts with stories and reels private and with jobs and reviews
  // public, so the first two are listed here as restricted.
  const restricted = sectionsOf('content').filter(({ key }) => form.values[key] !== 'public');
  // Goes out as one change holding only the restricted keys, in that case stories and reels, both
  // public. Once the form has taken it, restricted is empty and the green pill replaces the list
  // and its button.
  const lift = () => form.change(Object.fromEntries(restricted.map(({ key }) => [key, 'public'])));
  return (
    <VisibilityInfoCard icon={NewsIcon} title="Contenuti pubblicati">
      <p>
        Scegli il pubblico di ogni Post durante la creazione. I Post già pubblicati mantengono il
        proprio pubblico: per cambiarlo, apri il singolo Post e premi «Salva visibilità». I Reel
        sono sempre pubblici. Per le Stories valgono anche i collegamenti accettati. Gli annunci
        pubblicati sono ricercabili; le recensioni richiedono il consenso dell’autore.
      </p>
      {restricted.length === 0 ? (
        <StatusPill tone="green" className="self-start">
          Regole dei contenuti attive
        </StatusPill>
      ) : (
        <>
          <h4 className="font-semibold text-text">Scelte precedenti del profilo</h4>
          {restricted.map(({ key, label }) => (
            <dl key={key} className="flex justify-between gap-3">
              <dt className="text-text">{label}</dt>
              <dd>{audienceLabel(form.values[key])}</dd>
            </dl>
          ))}
          <p>
            Puoi sostituire queste restrizioni con le regole dei contenuti. Anche quelli già
            pubblicati potranno comparire nel profilo, rispettando pubblico, stato e consenso.
          </p>
          <Button variant="outline" className="self-start" onClick={lift}>
            Usa le regole dei contenuti
          </Button>
        </>
      )}
    </VisibilityInfoCard>
  );
}
