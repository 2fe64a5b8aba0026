/*
 * Shows a company's website and social profiles as a card of links, and turns the same card into a
 * form for whoever may edit it. The stored record is read twice: once as plain texts that fill the
 * form, once as the addresses that can really be opened. Saving hands onSave a function and not
 * finished values, so the patch is worked out from the company as it stands when that function is
 * called.
 */
import { linkHostLabel } from '#core/routing/readableAddress.ts';
import { completeLinks } from '#core/routing/writtenLinks.ts';
import { LinkField } from '#features/profile/owner/LinkField.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { KeptForm } from '#ui/forms/KeptForm.tsx';
import { useKeptForm, useOpenForm } from '#ui/forms/useKeptForm.ts';
import {
  CameraIcon,
  CloseIcon,
  EditIcon,
  JobsIcon,
  LinkIcon,
  PeopleIcon,
  VideoIcon,
  WebsiteIcon,
} from '#ui/icons.ts';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import {
  companySocialLinkFields,
  type LinkedCompany,
  readCompanySocialLinks,
  type SocialLinks,
  usableSocialLinks,
} from './socialLinks.records.ts';
import { useSaveAction } from '#features/profile/owner/useSaveAction.ts';

/** Made from the company read last; null where it would overwrite what was changed elsewhere. */
type LinksChange = (latest: LinkedCompany) => { social_links: SocialLinks } | null;
/**
 * The promise has to reject when a save fails, because the form closes as soon as it resolves.
 */
export type SaveLinks = (change: LinksChange) => Promise<unknown>;

interface LinksCardProps {
  company: LinkedCompany;
  canEdit?: boolean;
  /** For a page that shows this card alone. Among the others, these two are decided already. */
  isOwner?: boolean;
  canView?: boolean;
  onSave?: SaveLinks;
  isSaving?: boolean;
}

/**
 * Has the same keys as companySocialLinkFields. A field added there needs an icon here, since
 * Links renders icons[key] as a component.
 */
const icons = {
  website: WebsiteIcon,
  linkedin: JobsIcon,
  instagram: CameraIcon,
  facebook: PeopleIcon,
  tiktok: VideoIcon,
};

export function CompanySocialLinksCard(props: LinksCardProps) {
  const { company, isOwner = false, canEdit = isOwner, canView = true, onSave } = props;
  const saved = readCompanySocialLinks(company);
  // The company's id is part of the name, which keeps the open forms of two companies apart.
  const editing = useOpenForm(`company-links ${company.id}`);
  const form = useKeptForm(editing.key, saved);
  const action = useSaveAction<{ change: LinksChange }>(async ({ change }) => {
    // A rejection leaves the function at this point, so the closing below is not reached and the
    // form stays open with its error.
    await onSave?.(change);
    // Also when another tab of the profile has taken this one's place.
    editing.close();
  });
  const { save, pending, error } = action;
  // Dismisses the action too, or the error of a failed save would still be there when the form is
  // opened again.
  function close(): void {
    editing.close();
    action.dismiss();
  }
  const links = usableSocialLinks(company);
  // Visitors get no card when viewing is refused or no link can be opened. An editor still gets an
  // empty one, as that is where the first link is added.
  if (!canEdit && (!canView || links.length === 0)) return null;

  const isBusy = props.isSaving === true || pending;
  const isChanged = companySocialLinkFields.some(
    ({ key }) => form.values[key].trim() !== saved[key].trim(),
  );
  // Lays the form over the links in latest, not over those it was opened with. If facebook was
  // added elsewhere while tiktok was cleared here, the patch holds both; if tiktok itself was
  // changed in both places, the result is null and nothing is overwritten.
  const change: LinksChange = (latest) => {
    const stored = readCompanySocialLinks(latest);
    const { values, changedElsewhere } = form.over(stored);
    return changedElsewhere ? null : { social_links: completeLinks(values, stored, 'company') };
  };

  return (
    <SectionCard
      icon={LinkIcon}
      title="Link e social"
      text="Sito web e profili ufficiali dell’azienda"
      action={
        canEdit && (
          <IconButton
            variant="soft"
            icon={editing.isOpen ? CloseIcon : EditIcon}
            label={editing.isOpen ? 'Chiudi modifica' : 'Modifica link e social'}
            disabled={isBusy}
            onClick={editing.isOpen ? close : editing.open}
          />
        )
      }
    >
      {editing.isOpen && canEdit ? (
        // A bare host name is a link too, which the browser's own check would refuse.
        <KeptForm
          noValidate
          form={form}
          busy={isBusy}
          locked={!isChanged}
          onSubmit={() => void save({ change })}
        >
          {companySocialLinkFields.map(({ key, label, placeholder }) => (
            <LinkField
              key={key}
              kind={key}
              of="company"
              edited={key in form.changes}
              {...{ label, placeholder }}
              {...form.field(key)}
            />
          ))}
          {error && <ErrorBox>{error}</ErrorBox>}
          <div className="flex justify-end gap-2">
            <Button onClick={close}>Annulla</Button>
            <Button type="submit" variant="filled" busy={isBusy} disabled={!isChanged}>
              {isBusy ? 'Salvataggio…' : 'Salva'}
            </Button>
          </div>
        </KeptForm>
      ) : (
        <Links links={links} />
      )}
    </SectionCard>
  );
}

/**
 * The invitation to add links is seen by editors only, since the card returns null for anyone else
 * when the list is empty.
 */
function Links({ links }: { links: ReturnType<typeof usableSocialLinks> }) {
  if (links.length === 0) {
    return <p className="text-muted">Aggiungi il sito e i profili ufficiali dell’azienda.</p>;
  }
  return (
    <div className="grid grid-cols-2 gap-2">
      {links.map(({ key, label, address }) => {
        // The capital letter matters: JSX would take a lower-case name for an HTML element.
        const Sign = icons[key];
        return (
          <Pressable
            key={key}
            href={address}
            className={cx(
              'ql-press flex min-w-0 items-center gap-3 rounded-md bg-sunken p-3',
              key === 'website' && 'col-span-2',
            )}
          >
            <Sign className="shrink-0 text-accent" />
            <span className="min-w-0">
              <span className="block font-semibold">{label}</span>
              <span className="block truncate text-xs text-muted">{linkHostLabel(address)}</span>
            </span>
          </Pressable>
        );
      })}
    </div>
  );
}
