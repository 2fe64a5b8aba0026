import { type FormEvent, useState } from 'react';
import { Button } from '#ui/commands/Button.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { cx } from '#ui/cx.ts';
import { Field } from '#ui/forms/Field.tsx';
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
  linkHostLabel,
  mapSocialLinks,
  readCompanySocialLinks,
  type SocialLinks,
  usableSocialLinks,
} from './socialLinks.records.ts';
import { useSaveAction } from '#features/profile/owner/useSaveAction.ts';

export type SaveLinks = (patch: { social_links: SocialLinks }) => Promise<unknown>;

interface LinksCardProps {
  company: LinkedCompany;
  canEdit?: boolean;
  /** For a page that shows this card alone. Among the others, these two are decided already. */
  isOwner?: boolean;
  canView?: boolean;
  onSave?: SaveLinks;
  isSaving?: boolean;
}

const icons = {
  website: WebsiteIcon,
  linkedin: JobsIcon,
  instagram: CameraIcon,
  facebook: PeopleIcon,
  tiktok: VideoIcon,
};

export function CompanySocialLinksCard(props: LinksCardProps) {
  const { company, isOwner = false, canEdit = isOwner, canView = true, onSave } = props;
  // Only what was typed: the other fields follow the company. Null while nothing is edited.
  const [typed, setTyped] = useState<Partial<SocialLinks> | null>(null);
  const { save, pending, error } = useSaveAction<{ social_links: SocialLinks }>(
    async (patch) => onSave?.(patch),
    () => setTyped(null),
  );
  const links = usableSocialLinks(company);
  if (!canEdit && (!canView || links.length === 0)) return null;

  const isBusy = props.isSaving === true || pending;
  const saved = readCompanySocialLinks(company);
  const values = { ...saved, ...typed };
  const social_links = mapSocialLinks((key) => values[key].trim());
  const isChanged = companySocialLinkFields.some(
    ({ key }) => social_links[key] !== saved[key].trim(),
  );
  function submit(event: FormEvent): void {
    event.preventDefault();
    if (isChanged && !isBusy) void save({ social_links });
  }

  return (
    <SectionCard
      icon={LinkIcon}
      title="Link e social"
      text="Sito web e profili ufficiali dell’azienda"
      action={
        canEdit && (
          <IconButton
            variant="soft"
            icon={typed ? CloseIcon : EditIcon}
            label={typed ? 'Chiudi modifica' : 'Modifica link e social'}
            disabled={isBusy}
            onClick={() => setTyped(typed ? null : {})}
          />
        )
      }
    >
      {typed && canEdit ? (
        // A bare host name is a link too, which the browser's own check would refuse.
        <form noValidate onSubmit={submit} className="flex flex-col gap-3">
          {companySocialLinkFields.map(({ key, label, placeholder }) => (
            <Field
              key={key}
              type="url"
              {...{ label, placeholder }}
              value={values[key]}
              disabled={isBusy}
              onChange={({ target }) => setTyped({ ...typed, [key]: target.value })}
            />
          ))}
          {error && <ErrorBox>{error}</ErrorBox>}
          <div className="flex justify-end gap-2">
            <Button disabled={isBusy} onClick={() => setTyped(null)}>
              Annulla
            </Button>
            <Button type="submit" variant="filled" busy={isBusy} disabled={!isChanged}>
              {isBusy ? 'Salvataggio…' : 'Salva'}
            </Button>
          </div>
        </form>
      ) : (
        <Links links={links} />
      )}
    </SectionCard>
  );
}

function Links({ links }: { links: ReturnType<typeof usableSocialLinks> }) {
  if (links.length === 0) {
    return <p className="text-muted">Aggiungi il sito e i profili ufficiali dell’azienda.</p>;
  }
  return (
    <div className="grid grid-cols-2 gap-2">
      {links.map(({ key, label, address }) => {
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
