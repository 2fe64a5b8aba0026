/*
 * Edits the owner's contacts or links in place, one form serving both. A table of inputs gives the
 * fields and the keys to read from the saved record, and the kept form holds the typed values and
 * tells which changed. Saving hands the caller a function rather than values: given the latest
 * profile, it works out the patch or declines.
 */
import { completeLinks } from '#core/routing/writtenLinks.ts';
import { LinkField } from '#features/profile/owner/LinkField.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import type { ContactInfo, SocialLinks } from '../page/profile.records.ts';
import {
  type InlineChange,
  type InlinePatch,
  socialLinkLabels,
  textsOf,
} from './sections.records.ts';
import { useSaveAction } from '#features/profile/owner/useSaveAction.ts';

/**
 * The type "lines" is not an HTML input type; it picks the text area further down.
 */
type Input = { label: string; type?: string; placeholder: string };

/**
 * The Record type makes the compiler ask for an input for each contact field. The order here is
 * the order on screen.
 */
const contactInputs: Record<keyof ContactInfo, Input> = {
  email: { label: 'Mail', type: 'email', placeholder: 'Email professionale' },
  pec: { label: 'PEC', type: 'email', placeholder: 'PEC professionale' },
  phone: { label: 'Cellulare', type: 'tel', placeholder: 'Cellulare professionale' },
  landline_phone: { label: 'Fisso', type: 'tel', placeholder: 'Telefono fisso' },
  contact_notes: {
    label: 'Note',
    type: 'lines',
    placeholder:
      'Es. Orari preferiti per essere contattato, interno, modalità di contatto o altre informazioni professionali',
  },
};

const linkInputs = Object.fromEntries(
  Object.entries(socialLinkLabels).map(([key, label]) => [
    key,
    { label, placeholder: key === 'website' ? 'https://example.com' : `URL ${label}` },
  ]),
);

interface InlineEditorProps {
  section: 'contacts' | 'social';
  formKey: string;
  saved: ContactInfo | SocialLinks;
  onSave: ((change: InlineChange) => Promise<unknown>) | undefined;
  onClose(): void;
}

/** The owner's contacts or links, edited inside their card. */
export function InlineEditor({ section, formKey, saved, onSave, onClose }: InlineEditorProps) {
  const isContacts = section === 'contacts';
  const inputs: Record<string, Input> = isContacts ? contactInputs : linkInputs;
  // Only the keys in inputs are asked for, because `saved` may be a whole profile that holds the
  // contacts among its other members.
  const valuesOf = (record: typeof saved) => textsOf<string>(Object.keys(inputs), record);
  const form = useKeptForm(formKey, valuesOf(saved));
  const isDirty = Object.keys(form.changes).length > 0;
  const { save, pending, error } = useSaveAction<{ change: InlineChange }>(async ({ change }) => {
    // A rejected save skips onClose, so the editor stays open and can show the error.
    await onSave?.(change);
    // Also when another tab of the profile has taken this one's place.
    onClose();
  });
  const change: InlineChange = (latest) => {
    // Contacts are members of the profile itself, while links sit one level down in social_links.
    // The patch returned below has the same two shapes.
    const stored = isContacts ? latest : (latest.social_links ?? {});
    const latestValues = valuesOf(stored);
    const { values, changedElsewhere } = form.over(latestValues);
    // null stands for no patch, so a change made elsewhere is not overwritten by values typed over
    // an older record.
    if (changedElsewhere) return null;
    return (
      isContacts ? values : { social_links: completeLinks(values, latestValues, 'worker') }
    ) as InlinePatch;
  };

  return (
    <KeptForm
      noValidate
      form={form}
      busy={pending}
      locked={!isDirty}
      onSubmit={() => save({ change })}
    >
      {Object.entries(inputs).map(([name, { type, ...input }]) => {
        // type is kept out of the spread because it chooses the component: "lines" gives a text
        // area of up to 4000 characters, other contacts a field of up to 200, and links a
        // LinkField told whether its value was edited.
        const field = { ...input, ...form.field(name) };
        if (type === 'lines') return <TextArea key={name} maxLength={4000} {...field} />;
        if (isContacts) return <Field key={name} type={type} maxLength={200} {...field} />;
        return (
          <LinkField key={name} kind={name} of="worker" edited={name in form.changes} {...field} />
        );
      })}
      {error && <ErrorBox>{error}</ErrorBox>}
      <div className="flex justify-end gap-2">
        <Button onClick={onClose}>Annulla</Button>
        <Button type="submit" variant="filled" busy={pending} disabled={!isDirty}>
          Salva
        </Button>
      </div>
    </KeptForm>
  );
}
