/*
 * Holds the two forms in which projects and needs are written, both drawn inside a common `Shell`
 * with heading, hint and buttons. An item is turned into form values, `useKeptForm` holds what is
 * typed under the given key, and on submit the values become a payload again. For a stored item
 * only the difference from its own payload is handed to `onSave`, together with a test for changes
 * made elsewhere. Sending, closing and showing errors stay with the caller.
 */
import type { ReactNode } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { WordsField } from '#ui/forms/WordsField.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { type KeptFormState, useKeptForm } from '#ui/forms/useKeptForm.ts';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Options } from '../section/SectionFrame.tsx';
import {
  budgetTypeLabels,
  type CollectionItem,
  needVisibilityLabels,
  pathLabels,
  projectStatusLabels,
  urgencyLabels,
  workModeLabels,
} from './collection.records.ts';
import {
  changedFields,
  needFormState,
  needPayload,
  projectFormState,
  projectPayload,
} from './itemForms.records.ts';

/**
 * Both forms take the same props, which lets the editor pick one by kind and render it without
 * further cases.
 */
export interface ItemFormProps {
  formKey: string;
  /** None for a new one. */
  item?: CollectionItem;
  texts: { title: string; text: string; submit: string };
  /**
   * `saving` shows on the submit button, `busy` goes to the form as a whole, and `locked` closes
   * both the form and its submit button.
   */
  saving: boolean;
  busy: boolean;
  locked: boolean;
  /**
   * Gets all fields of a new item, and the changed ones of a stored one. `isOvertaken` tells whether
   * one of these was changed elsewhere in the item as it is now.
   */
  onSave(fields: object, isOvertaken: (latest: CollectionItem) => boolean): void;
  /**
   * Stays available while the form is locked, so a person can still leave the form of a deleted
   * item.
   */
  onCancel(): void;
}

interface ShellProps<V extends object> extends ItemFormProps {
  form: KeptFormState<V>;
  /** What the person must still fill in: the button waits for it, and the field may be out of sight. */
  missing: string | false;
  /**
   * Receives the form's values as typed; turning them into a payload is up to each form.
   */
  onSubmit(values: V): void;
  children: ReactNode;
}

/**
 * Generic over the form's values, because it only passes them through. `missing` must be exactly
 * `false` to let a save through: the lock compares with `false`, so an empty string would block
 * the form without showing a reason.
 */
function Shell<V extends object>({
  form,
  texts,
  saving,
  busy,
  locked,
  missing,
  onSubmit,
  onCancel,
  children,
}: ShellProps<V>) {
  // The same condition locks the form and disables its button, so the two cannot disagree. Change
  // both together, or one way of submitting could stay open while the other is shut.
  return (
    <KeptForm
      form={form}
      aria-label={texts.title}
      busy={busy}
      locked={locked || missing !== false}
      onSubmit={onSubmit}
      className="rounded-lg border border-accent bg-surface p-4"
    >
      <SectionHeading level={3} text={texts.text}>
        {texts.title}
      </SectionHeading>
      {children}
      {missing && <p className="text-right text-xs text-muted">{missing}</p>}
      <div className="flex justify-end gap-2">
        <Button onClick={onCancel}>Annulla</Button>
        <Button type="submit" variant="filled" busy={saving} disabled={locked || missing !== false}>
          {texts.submit}
        </Button>
      </div>
    </KeptForm>
  );
}

export function ProjectForm(props: ItemFormProps) {
  // Without an item this gives the starting values of a new project.
  const stored = projectFormState(props.item);
  const form = useKeptForm(props.formKey, stored);
  // Both sides of the comparison come out of `projectPayload`, so a value that is merely written
  // differently in the form than in the stored item is compared in its converted shape. A new
  // project has nothing to compare with, hence the empty record.
  const before = props.item ? projectPayload(stored) : {};
  // Sets the form against the item as it is now. A true answer makes the editor's `update` return
  // null instead of a command, so the other person's change stays.
  const isOvertaken = (latest: CollectionItem) =>
    form.over(projectFormState(latest)).changedElsewhere;
  // The title is trimmed before the test, so a few spaces do not count as a name. The path may
  // stay empty here, unlike in the need form. The lower bound of the maximum budget follows the
  // minimum as it is typed: "500" gives 500, while an empty or unreadable text gives 0.
  return (
    <Shell
      {...props}
      form={form}
      missing={!form.values.title.trim() && 'Per salvare scrivi il nome del progetto.'}
      onSubmit={(values) =>
        props.onSave(changedFields(projectPayload(values), before), isOvertaken)
      }
    >
      <Select label="Percorso del progetto" {...form.field('opportunity_scope')}>
        <Options labels={{ '': 'Non assegnato', ...pathLabels }} />
      </Select>
      <Field
        label="Nome progetto"
        placeholder="Es. Rebranding sito, nuovo menù, app interna"
        maxLength={160}
        {...form.field('title')}
      />
      <TextArea
        label="Descrizione"
        placeholder="Descrivi cosa state costruendo e perché è importante."
        maxLength={4000}
        {...form.field('description')}
      />
      <Field
        label="Categoria"
        placeholder="Es. Tecnologia, Marketing, Ristorazione"
        maxLength={120}
        {...form.field('category')}
      />
      <WordsField
        label="Competenze coinvolte"
        placeholder="React, design, fotografia, cucina"
        longest={120}
        most={40}
        {...form.field('capabilities_needed')}
      />
      <div className="grid grid-cols-2 gap-x-3 gap-y-4">
        <AmountField
          label="Budget min"
          placeholder="Es. 500"
          end="€"
          {...form.field('budget_min')}
        />
        <AmountField
          label="Budget max"
          placeholder="Es. 1500"
          min={Number(form.values.budget_min) || 0}
          end="€"
          {...form.field('budget_max')}
        />
        <Select label="Tipo budget" className="col-span-2" {...form.field('budget_type')}>
          <Options labels={budgetTypeLabels} />
        </Select>
        <Select label="Stato" {...form.field('status')}>
          <Options labels={projectStatusLabels} />
        </Select>
        <Select label="Visibilità" {...form.field('visibility')}>
          <Options labels={needVisibilityLabels} />
        </Select>
      </div>
    </Shell>
  );
}

/**
 * Differs from the project form in two rules: a path must be chosen, and a new need gets its
 * status from the code because no field asks for it.
 */
export function NeedForm(props: ItemFormProps) {
  const stored = needFormState(props.item);
  const form = useKeptForm(props.formKey, stored);
  const { title, opportunity_scope } = form.values;
  // Worked out on every render, and the submit handler uses this payload instead of the values
  // passed to it. What is sent is thus what the latest render shows.
  const fields = needPayload(form.values);
  const isOvertaken = (latest: CollectionItem) => form.over(needFormState(latest)).changedElsewhere;
  // One hint shows at a time, the path before the title: with both empty the person reads about
  // the path first, then about the title once a path is chosen. `status: 'active'` is written out
  // for a new need because `isPublicNeed` does not count a need without a status. An edit compares
  // payloads instead and does not add that status.
  return (
    <Shell
      {...props}
      form={form}
      missing={
        (!opportunity_scope && 'Per salvare scegli il percorso della ricerca.') ||
        (!title.trim() && 'Per salvare scrivi un titolo.')
      }
      onSubmit={() =>
        props.onSave(
          props.item ? changedFields(fields, needPayload(stored)) : { ...fields, status: 'active' },
          isOvertaken,
        )
      }
    >
      <Select label="Percorso della ricerca" {...form.field('opportunity_scope')}>
        <Options labels={{ '': 'Seleziona un percorso', ...pathLabels }} />
      </Select>
      <Check
        label="Usa questa ricerca per il confronto Radar"
        hint="La scelta del percorso è esplicita. Le ricerche precedenti restano escluse dal confronto finché non scegli un percorso e abiliti il Radar."
        className="-my-2"
        {...form.check('matching_enabled')}
      />
      <Field
        label="Titolo"
        placeholder="Es. Sviluppatore front-end, videomaker, chef"
        maxLength={160}
        {...form.field('title')}
      />
      <TextArea
        label="Descrizione"
        placeholder="Descrivi il tipo di persona, capacità o supporto che state cercando."
        maxLength={4000}
        {...form.field('description')}
      />
      <WordsField
        label="Competenze ricercate"
        placeholder="React, design di interfacce, montaggio video"
        longest={120}
        most={40}
        {...form.field('capabilities')}
      />
      <WordsField
        label="Soft skill"
        placeholder="Autonomia, precisione, creatività"
        longest={120}
        most={40}
        {...form.field('soft_skills')}
      />
      <div className="grid grid-cols-2 gap-x-3 gap-y-4 sm:grid-cols-3">
        <Select label="Modalità" {...form.field('work_mode')}>
          <Options labels={workModeLabels} />
        </Select>
        <Select label="Urgenza" {...form.field('urgency')}>
          <Options labels={urgencyLabels} />
        </Select>
        <Select label="Visibilità" className="max-sm:col-span-2" {...form.field('visibility')}>
          <Options labels={needVisibilityLabels} />
        </Select>
      </div>
      <Field
        label="Luogo"
        placeholder="Es. Milano, Bari, Remoto"
        maxLength={200}
        {...form.field('location')}
      />
    </Shell>
  );
}
