/*
 * Renders the row of format buttons, the description of the current format and, where that format
 * is for companies but the acting context is not one, a note. The current mode comes in as a prop
 * and is not stored here. A press asks for confirmation first; on yes, `choose` hands the values
 * from `resetForMode` to the form's `change`, and the new mode returns through the prop.
 */
import { usePublication } from '#features/job-publication/form/usePublication.ts';
import { resetForMode } from '#features/job-publication/form/formValues.records.ts';
import {
  companyNeeded,
  isForCompanies,
} from '#features/job-publication/rules/conditions.records.ts';
import {
  findPublicationMode,
  type JobWorkPath,
  type PublicationMode,
  publicationModes,
} from '#features/job-publication/rules/modes.records.ts';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { FlashIcon, FreelanceIcon, GrowthIcon, JobsIcon } from '#ui/icons.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';

/**
 * Keyed by mode id and read without a fallback in `PublicationModeButton`. A new mode needs its
 * entry here, or `Icon` would be undefined and React could not render the button.
 */
const icons = {
  flash: FlashIcon,
  contratto: JobsIcon,
  freelance: FreelanceIcon,
  stage: GrowthIcon,
};

export function ModeChoice({ mode }: { mode: JobWorkPath }) {
  const { inputs, change } = usePublication();
  // A published job stays a Flash job or a career.
  const scope = inputs.sourceJob?.opportunity_scope;
  // With no source job the scope is undefined and the whole list is offered. With scope 'flash',
  // only the modes whose `opportunity_scope` is 'flash' are left.
  const offered = publicationModes.filter((one) => !scope || one.opportunity_scope === scope);

  async function choose(next: JobWorkPath): Promise<void> {
    // Pressing the active format ends here, so it neither asks nor resets anything.
    if (next === mode) return;
    const yes = await confirm({
      title: 'Conferma cambio formato',
      text: 'Cambiare formato reimposta rapporto, CCNL, compenso e preferenze di esperienza.',
      confirm: 'Cambia formato',
      cancel: 'Mantieni formato',
    });
    // Written only after a yes; keeping the format leaves the form values as they were.
    if (yes) change(resetForMode(next));
  }

  return (
    <section className="flex flex-col gap-3">
      <SectionHeading>Tipo di opportunità</SectionHeading>
      <div className="flex gap-2">
        {offered.map((one) => (
          <PublicationModeButton
            key={one.id}
            mode={one}
            active={one.id === mode}
            onPress={() => void choose(one.id)}
          />
        ))}
      </div>
      <p className="text-muted">{findPublicationMode(mode)?.description}</p>
      {/* Said now, and not after both steps were filled in. */}
      {isForCompanies(mode) && inputs.actor.context_type !== 'company' && (
        <Note role="status" tone="amber">
          {companyNeeded}
        </Note>
      )}
    </section>
  );
}

function PublicationModeButton({
  mode,
  active,
  onPress,
}: {
  mode: PublicationMode;
  active: boolean;
  onPress(): void;
}) {
  const Icon = icons[mode.id];
  return (
    <Pressable
      aria-pressed={active}
      aria-label={`${mode.label}. ${mode.description}`}
      onClick={onPress}
      className={cx(
        'ql-press flex flex-1 flex-col items-center gap-1.5 rounded-lg border px-2 py-3 text-xs font-semibold',
        active ? 'border-accent bg-sky-tint text-sky-ink' : 'border-line bg-surface',
      )}
    >
      <Icon />
      {mode.label}
    </Pressable>
  );
}
