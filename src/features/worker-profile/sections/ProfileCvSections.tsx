/*
 * Builds the CV as a column of section cards. Each body is falsy when its section has no content,
 * and one helper turns that, the access rules and the viewer's role into no card, a prompt to the
 * owner or a filled card. Most edits are passed to the caller, while contacts and links open an
 * editor inside their own card; opening one of these goes through leaving the other.
 */
import type { ReactNode } from 'react';
import { useOpenForm } from '#ui/forms/useKeptForm.ts';
import {
  EducationIcon,
  type Icon,
  LanguageIcon,
  LinkIcon,
  MailIcon,
  MatchIcon,
  ProfessionalIcon,
  SkillIcon,
} from '#ui/icons.ts';
import type { SectionAccess, SectionKey } from '#features/profile/page/audiences.records.ts';
import type { ContactInfo, CvSections, WorkerProfile } from '../page/profile.records.ts';
import { ContactsBody, LinksBody } from './contacts.tsx';
import type { RenderDocuments } from './DocumentButtons.tsx';
import type { EvidenceQuery } from './evidence.records.ts';
import { GoalsBody } from './GoalsBody.tsx';
import { InlineEditor } from './InlineEditor.tsx';
import {
  ProfileSectionCard,
  SectionEditButton,
  SectionEditClose,
  SectionEmptyState,
} from './kit.tsx';
import { CertificationsBody, EducationBody, LanguagesBody } from './qualifications.tsx';
import {
  contactKeys,
  type EditableSection,
  hasGoals,
  type InlineChange,
  sectionShown,
} from './sections.records.ts';
import { SkillsBody } from './SkillsBody.tsx';

export interface ProfileCvSectionsProps {
  profile: WorkerProfile;
  /** The owner's editor profile, which holds the contacts as members of its own. */
  editableProfile?: (WorkerProfile & ContactInfo) | null;
  sections?: CvSections | null;
  sectionAccess?: Partial<SectionAccess> | null;
  isOwner?: boolean;
  evidenceQuery?: EvidenceQuery;
  /** For visitors: in the header of the skills, and under their list. */
  skillsAction?: ReactNode;
  skillsFooter?: ReactNode;
  onEditSection?(section: EditableSection): void;
  onEditGoals?(): void;
  /** Rejects when nothing was saved. */
  onSaveInline?(change: InlineChange): Promise<unknown>;
  renderDocuments?: RenderDocuments;
}

/**
 * card() takes this apart by position, so the order counts: `text` goes to the card of a section,
 * `ownerText` to the prompt shown while it is empty.
 */
type Look = [icon: Icon, title: string, text: string, ownerText: string];

/**
 * satisfies checks each entry as a Look yet keeps the exact keys, so card() accepts these seven
 * sections and no other SectionKey.
 */
const cards = {
  career_goals: [
    MatchIcon,
    'Cosa sto cercando',
    'Direzione, obiettivi e valore professionale',
    'Racconta il lavoro che desideri e il valore che puoi offrire.',
  ],
  technical_skills: [
    SkillIcon,
    'Competenze',
    'Capacità tecniche e specializzazioni',
    'Aggiungi le competenze che vuoi mettere in evidenza.',
  ],
  languages: [
    LanguageIcon,
    'Lingue',
    'Lingue utilizzabili nel lavoro',
    'Inserisci le lingue che conosci.',
  ],
  education: [
    EducationIcon,
    'Formazione',
    'Titoli di studio, voti e documenti',
    'Aggiungi i tuoi titoli di studio e i relativi dettagli.',
  ],
  certifications: [
    ProfessionalIcon,
    'Certificazioni',
    'Attestati e credenziali professionali',
    'Aggiungi certificazioni e attestati.',
  ],
  contact_info: [
    MailIcon,
    'Contatti professionali',
    'Recapiti ed informazioni',
    'Aggiungi email, PEC, telefono o altre informazioni professionali.',
  ],
  social_links: [
    LinkIcon,
    'Link e social',
    'Sito web e profili professionali',
    'Aggiungi sito e profili professionali.',
  ],
} satisfies Partial<Record<SectionKey, Look>>;

/** The CV, for a visitor, the owner and the saved copy alike. */
export function ProfileCvSections(props: ProfileCvSectionsProps) {
  const { profile, sections, sectionAccess, isOwner = false, evidenceQuery } = props;
  const { onEditSection, renderDocuments } = props;
  // Both hooks run for visitors too, since hooks must be called in the same order on each render.
  // The profile id in the key keeps the forms of two profiles apart.
  const forms = {
    contacts: useOpenForm(`profile-contacts ${profile.id}`),
    social: useOpenForm(`profile-links ${profile.id}`),
  };
  // Without an editor profile the shown one stands in, so the owner's fields below can be read
  // from one place.
  const own: WorkerProfile & ContactInfo = props.editableProfile ?? profile;
  const goals = profile.career_goals ?? {};
  const skills = sections?.technical_skills ?? [];
  const languages = sections?.languages ?? [];
  const education = sections?.education ?? [];
  const certifications = sections?.certifications ?? [];
  // The level counts as content by itself: the education card is filled even when no titles are
  // listed.
  const level = own.education_level ?? '';
  // The owner's contacts are read from the members of the profile itself, a visitor's only from
  // contact_info.
  const contacts = isOwner ? own : (profile.contact_info ?? {});
  const links = profile.social_links ?? {};

  /** `body` is false for a section without content. */
  function card(key: keyof typeof cards, action: ReactNode, body: ReactNode) {
    const [icon, title, text, ownerText] = cards[key];
    // The body decides only whether there is content; whether an empty section is still shown is
    // up to sectionShown. One that passes without a body gets the owner's prompt.
    if (!sectionShown(sectionAccess, key, isOwner, Boolean(body))) return null;
    return (
      <ProfileSectionCard {...{ icon, title, text, action }}>
        {body || <SectionEmptyState isOwner ownerText={ownerText} />}
      </ProfileSectionCard>
    );
  }

  // Without onEditSection the button is given undefined, not a handler that would fail when
  // pressed.
  const edit = (section: EditableSection) =>
    isOwner && <SectionEditButton onClick={onEditSection && (() => onEditSection(section))} />;

  // Contacts and links share this path: a closed form gives the normal card with an edit button,
  // an open one puts the editor in place of the body.
  function inlineCard(section: 'contacts' | 'social', body: ReactNode) {
    const isContacts = section === 'contacts';
    const key = isContacts ? 'contact_info' : 'social_links';
    const form = forms[section];
    // The role is tested as well as the form, so a form still open under this key does not turn a
    // visitor's view into an editor.
    if (!isOwner || !form.isOpen) {
      // The forms are crossed here: editing the contacts calls leave on the links form and passes
      // the opening of the contacts form as the next step, and the other way round. Calling
      // form.open directly would skip the other form's say.
      const open = () => forms[isContacts ? 'social' : 'contacts'].leave(form.open);
      return card(key, isOwner && <SectionEditButton onClick={open} />, body);
    }
    // The editor counts as a body, so an owner can also open it on a section that is still empty.
    return card(
      key,
      <SectionEditClose onClick={form.close} />,
      <InlineEditor
        section={section}
        formKey={form.key}
        saved={isContacts ? own : (own.social_links ?? {})}
        onSave={props.onSaveInline}
        onClose={form.close}
      />,
    );
  }

  // Each body must be falsy, not an empty element, when there is nothing to show: an element is
  // truthy and would pass for content in card(). The order of the calls is the order of the cards,
  // and empty:hidden removes the column when none is drawn.
  return (
    <div className="flex flex-col gap-3 empty:hidden">
      {card(
        'career_goals',
        isOwner && <SectionEditButton onClick={props.onEditGoals} />,
        hasGoals(goals) && <GoalsBody goals={goals} />,
      )}
      {card(
        'technical_skills',
        isOwner ? edit('technical_skills') : props.skillsAction,
        skills.length > 0 && (
          <>
            <SkillsBody {...{ skills, evidenceQuery, isOwner }} />
            {!isOwner && props.skillsFooter}
          </>
        ),
      )}
      {card(
        'languages',
        edit('languages'),
        languages.length > 0 && <LanguagesBody items={languages} />,
      )}
      {card(
        'education',
        edit('education'),
        (education.length > 0 || level) && (
          <EducationBody items={education} {...{ level, renderDocuments }} />
        ),
      )}
      {card(
        'certifications',
        edit('certifications'),
        certifications.length > 0 && (
          <CertificationsBody items={certifications} renderDocuments={renderDocuments} />
        ),
      )}
      {inlineCard(
        'contacts',
        contactKeys.some((key) => contacts[key]) && <ContactsBody contacts={contacts} />,
      )}
      {inlineCard('social', Object.values(links).some(Boolean) && <LinksBody links={links} />)}
    </div>
  );
}
