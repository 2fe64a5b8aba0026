/*
 * Lets a company arrange the cards of its profile: their order, which are hidden, which are
 * featured and the format of each. The stored layout is normalized and fills one kept form, which
 * every row reads and changes. Saving hands the editor a function instead of a finished layout, so
 * that the changes are laid over the newest company and not over the one this sheet was opened
 * with.
 */
import { keptForms } from '#core/data/keptForms.ts';
import type { CompanyCardKey } from '#features/company-profile/sections/layout.records.ts';
import { SharingSheet } from '#features/profile/sharing/SharingSheet.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { type KeptFormState, useKeptForm } from '#ui/forms/useKeptForm.ts';
import { ExpandIcon, HideIcon, ShowIcon, StarIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import type { ManagedCompany } from '../owner/management.records.ts';
import type { CompanyEditor } from '../owner/useCompanyEditor.ts';
import {
  moved,
  normalizeProfileLayout,
  type ProfileLayout,
  profileLayoutCards,
  profileLayoutVariants,
  toggled,
  withFeatured,
} from './profileLayout.records.ts';

interface PersonaliserProps {
  company: ManagedCompany;
  editor: CompanyEditor;
  onClose(): void;
}

export function LayoutPersonaliser({ company, editor, onClose }: PersonaliserProps) {
  // Kept apart from the forms of the sharing panels, which end in a panel's name after the same
  // prefix.
  const key = `${editor.formKey} layout`;
  const form = useKeptForm(key, normalizeProfileLayout(company.profile_layout));
  return (
    <SharingSheet
      title="Personalizza il profilo"
      description="Riordina le card, scegli cosa mostrare e metti in evidenza fino a due sezioni. Il design resta coerente Quillorant."
      closeLabel="Chiudi personalizzazione"
      saveLabel="Salva disposizione"
      {...{ editor, form }}
      onSave={() =>
        editor.save(({ company: latest }) => {
          // Normalized in the same way as the values the form began with, so that a difference in
          // notation alone does not pass for a change.
          const now = form.over(normalizeProfileLayout(latest.profile_layout));
          // When the layout was also changed elsewhere, null is given in place of a patch and
          // there is no layout to send. Otherwise the whole layout goes out, not just the parts
          // that were touched.
          return now.changedElsewhere ? null : { profile_layout: now.values };
        })
      }
      onClose={() => {
        // Drops the unsaved arrangement, which would otherwise be kept and shown at the next
        // opening.
        keptForms.close(key);
        onClose();
      }}
    >
      {form.values.order.map((card) => (
        <LayoutCardRow key={card} card={card} form={form} />
      ))}
    </SharingSheet>
  );
}

/**
 * Takes the whole form and not only its card's part, since a change to one card writes a new list
 * or map for all. The arrows are disabled at the ends: the first card cannot go up nor the last
 * one down, and a single card can do neither.
 */
function LayoutCardRow({
  card,
  form,
}: {
  card: CompanyCardKey;
  form: KeptFormState<ProfileLayout>;
}) {
  // `variants` may lack a card, which then shows as `standard`. Choosing a format copies the map
  // first, because the change replaces it whole and the formats of the other cards would be lost.
  const { order, hidden, featured, variants } = form.values;
  const [label, description] = profileLayoutCards[card];
  // This card cannot be hidden: its visibility chip is disabled. It can still be moved, featured
  // and given a format.
  const isMandatory = card === 'reality';
  // A hidden card keeps its row and its place in `order`, so it can be moved while hidden and
  // shown again from here.
  const isHidden = hidden.includes(card);
  return (
    <fieldset
      aria-label={label}
      className="flex min-w-0 flex-col gap-3 rounded-lg border border-line bg-surface p-3"
    >
      <div className="flex items-center">
        <div className="min-w-0 grow">
          <div className="flex flex-wrap items-center gap-x-2">
            <h3 className="font-semibold">{label}</h3>
            {isMandatory && <StatusPill tone="green">Trasparenza</StatusPill>}
            {featured.includes(card) && <StatusPill tone="sky">In evidenza</StatusPill>}
          </div>
          <p className="text-muted">{description}</p>
        </div>
        <IconButton
          icon={ExpandIcon}
          className="rotate-180"
          label={`Sposta su ${label}`}
          disabled={order[0] === card}
          onClick={() => form.change({ order: moved(order, card, -1) })}
        />
        <IconButton
          icon={ExpandIcon}
          label={`Sposta giù ${label}`}
          disabled={order.at(-1) === card}
          onClick={() => form.change({ order: moved(order, card, 1) })}
        />
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Chip
          icon={isHidden ? HideIcon : ShowIcon}
          disabled={isMandatory}
          onClick={() => form.change({ hidden: toggled(hidden, card) })}
        >
          {isHidden ? 'Nascosta' : 'Visibile'}
        </Chip>
        <Chip
          icon={StarIcon}
          selected={featured.includes(card)}
          onClick={() => form.change({ featured: withFeatured(form.values, card) })}
        >
          Evidenza
        </Chip>
        <Segmented
          label={`Formato di ${label}`}
          className="grow basis-64"
          items={profileLayoutVariants}
          value={variants[card] ?? 'standard'}
          onValueChange={(variant) => form.change({ variants: { ...variants, [card]: variant } })}
        />
      </div>
    </fieldset>
  );
}
