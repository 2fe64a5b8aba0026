/*
 * Lays out one card for each kind of list item and gathers the six cards in a table keyed by list
 * name. A card receives the whole `ItemProps` as `of` and hands it on to its fields, which read
 * the item and report changes through it. The cards hold no state and decide nothing about saving.
 * Their own logic is limited to the heading texts and the check between two certification dates.
 */
import { memo } from 'react';
import { monthLabel } from '#features/worker-profile/sections/sections.records.ts';
import { VerifiedIcon } from '#ui/icons.ts';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { StatusPill } from '#ui/marks/StatusPill.tsx';
import {
  bind,
  DescriptionField,
  ItemField,
  type ItemProps,
  LevelSelect,
  MonthField,
  Pair,
  PeriodFields,
  StructuredItemCard,
} from './itemControls.tsx';
import { ItemDocumentList, ProjectImage } from './itemFiles.tsx';
import { educationLevels, isEarlier, languageLevels, skillLevels } from './items.records.ts';

/**
 * Title and subtitle follow the fields as they are typed, because both are read from the item.
 * While the name is empty the position stands in, counted from 1: the item at index 2 is headed
 * "Competenza 3". The other cards fall back in the same way.
 */
function SkillItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.name || `Competenza ${index + 1}`}
      subtitle={item.category || 'Competenze tecniche'}
    >
      <ItemField
        of={of}
        name="name"
        label="Competenza"
        placeholder="Es. React, saldatura, contabilità"
      />
      <ItemField of={of} name="category" label="Categoria" placeholder="Es. Sviluppo web" />
      <Pair>
        <LevelSelect of={of} options={skillLevels} />
        <AmountField
          {...bind(of, 'years_experience')}
          label="Anni di esperienza"
          max={80}
          placeholder="0"
          end={<span className="pointer-events-none text-xs text-muted">anni</span>}
        />
      </Pair>
    </StructuredItemCard>
  );
}

/**
 * Uses `languageLevels` rather than `skillLevels`: the two scales share their first three steps
 * and differ in the last.
 */
function LanguageItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.name || `Lingua ${index + 1}`}
      subtitle={item.level || 'Livello non indicato'}
    >
      <Pair>
        <ItemField of={of} name="name" label="Lingua" placeholder="Es. Inglese" />
        <LevelSelect of={of} options={languageLevels} />
      </Pair>
    </StructuredItemCard>
  );
}

/**
 * Role and company are the two fields that `validateStructuredSection` requires here; location,
 * period and description may stay empty.
 */
function ExperienceItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.title || `Esperienza ${index + 1}`}
      subtitle={item.company || 'Azienda non indicata'}
    >
      <ItemField of={of} name="title" label="Ruolo" placeholder="Es. Project manager" />
      <ItemField of={of} name="company" label="Azienda" placeholder="Nome azienda" />
      <ItemField of={of} name="location" label="Località" placeholder="Città o remoto" />
      <PeriodFields of={of} ongoing="Lavoro attualmente qui" />
      <DescriptionField of={of} placeholder="Responsabilità, attività e risultati" />
    </StructuredItemCard>
  );
}

/**
 * Headed by the level, not by `title` as the other cards with a title are. The specific title goes
 * to the subtitle, and the school takes its place when it is empty. The select offers labels, so
 * the item's level must already have gone through `normalizeEducationLevel`, or a stored code
 * would match none of the options.
 */
function EducationItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.level || `Titolo di studio ${index + 1}`}
      subtitle={item.title || item.school || 'Dettagli del percorso'}
    >
      <LevelSelect
        of={of}
        label="Titolo di studio"
        options={educationLevels}
        placeholder="Seleziona titolo di studio"
      />
      <ItemField
        of={of}
        name="title"
        label="Titolo o indirizzo specifico"
        placeholder="Es. Diploma di maturità scientifica, Laurea in Economia"
      />
      <ItemField
        of={of}
        name="school"
        label="Istituto"
        placeholder="Scuola, università o istituto"
      />
      <ItemField
        of={of}
        name="grade"
        label="Voto o risultato"
        placeholder="Es. 100/100, 110 e lode, Ottimo"
      />
      <ItemField of={of} name="location" label="Località" placeholder="Città" />
      <PeriodFields of={of} ongoing="Percorso attualmente in corso" />
      <ItemDocumentList of={of} list="education" invitation="Carica diploma o documento" />
    </StructuredItemCard>
  );
}

/**
 * The subtitle prefers the issuer and mentions verification only when there is none; the pill at
 * the bottom shows for a verified item in both cases. `verified` is only read here, and no field
 * of the card changes it. The expiry message appears when both dates hold a year and month and the
 * expiry comes first: release 2023-05 with expiry 2023-01 shows it, while the same month in both
 * does not.
 */
function CertificationItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.title || `Certificazione ${index + 1}`}
      subtitle={item.issuer || (item.verified ? 'Verificata' : 'Ente non indicato')}
    >
      <ItemField of={of} name="title" label="Titolo" placeholder="Nome certificazione" />
      <ItemField of={of} name="issuer" label="Ente" placeholder="Ente emittente" />
      <Pair>
        <MonthField of={of} name="date" label="Rilascio" />
        <MonthField
          of={of}
          name="expiry_date"
          label="Scadenza"
          fault={isEarlier(item.expiry_date, item.date) && 'Non può precedere il rilascio'}
        />
      </Pair>
      <ItemField
        of={of}
        name="credential_id"
        label="ID credenziale"
        placeholder="Codice o numero credenziale"
      />
      <ItemDocumentList of={of} list="certifications" invitation="Carica documento" />
      {item.verified && (
        <StatusPill tone="green" icon={VerifiedIcon} className="self-start">
          Certificazione verificata
        </StatusPill>
      )}
    </StructuredItemCard>
  );
}

/**
 * `ProjectImage` takes the item props spread, whereas the other parts take them whole as `of`. The
 * documents are called "Allegato" here, which changes their row names, the label for removing them
 * and the preview title of an untitled project.
 */
function PortfolioItemForm(of: ItemProps) {
  const { item, index } = of;
  return (
    <StructuredItemCard
      of={of}
      title={item.title || `Progetto ${index + 1}`}
      subtitle={monthLabel(item.date) || 'Portfolio professionale'}
    >
      <ItemField of={of} name="title" label="Titolo" placeholder="Nome del progetto" />
      <DescriptionField of={of} placeholder="Obiettivo, attività svolte e risultato" />
      <MonthField of={of} name="date" label="Data" />
      <ProjectImage {...of} />
      <ItemDocumentList
        of={of}
        list="portfolio_items"
        invitation="Carica allegato"
        noun="Allegato"
      />
    </StructuredItemCard>
  );
}

/**
 * The keys are the list names, so the form for a list is found by indexing. The `memo` wrappers
 * must stay at module level: made during a render, they would be new component types each time,
 * and React would remount the card and lose the focus of the field being typed in. They pay off
 * because `updateItem` keeps the objects of untouched items, so a card whose props are all
 * unchanged is not rendered again.
 */
export const itemForms = {
  technical_skills: memo(SkillItemForm),
  languages: memo(LanguageItemForm),
  work_experiences: memo(ExperienceItemForm),
  education: memo(EducationItemForm),
  certifications: memo(CertificationItemForm),
  portfolio_items: memo(PortfolioItemForm),
};
