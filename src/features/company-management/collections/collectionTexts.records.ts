/*
 * Supplies the wording around projects and needs: fixed texts by kind, the order of the list, the
 * one-line summary and the details on a card. Callers pass the kind and get Italian text ready to
 * show, so components need few cases of their own. Order and summary share one test for what is
 * public, which keeps the items counted as public the same as those sorted to the top.
 */
import { counted } from '#core/display/format.ts';
import { labelOf } from '#features/company-profile/reality/vocabulary.records.ts';
import {
  budgetTypeLabels,
  type CollectionItem,
  type CollectionKind,
  isPublicNeed,
  isPublicProject,
  pathLabels,
  workModeLabels,
} from './collection.records.ts';
import { budgetRangeText } from './itemForms.records.ts';

/**
 * Both entries have the same shape, so `collectionTexts[kind]` can be read without asking which
 * kind it is. A key added to one is needed in the other too. `anchor` is not a text but the
 * element id of the profile card.
 */
export const collectionTexts = {
  projects: {
    anchor: 'company-projects-section',
    card: {
      label: 'Cosa stiamo costruendo',
      description: 'Iniziative, lavori e direzioni in corso.',
    },
    title: 'Progetti attivi',
    text: 'Racconta cosa state costruendo e quali capacità servono. Se pubblico, il progetto appare nel profilo aziendale.',
    add: 'Aggiungi progetto',
    closeNew: 'Chiudi nuovo progetto',
    saved: 'Progetto salvato',
    empty: {
      title: 'Nessun progetto ancora',
      text: "Aggiungi iniziative e progetti per rendere l'azienda più concreta.",
    },
    newForm: {
      title: 'Nuovo progetto',
      text: 'Aggiungi un progetto aziendale al tuo profilo.',
      submit: 'Salva progetto',
    },
    editForm: {
      title: 'Modifica progetto',
      text: 'Aggiorna dettagli, capacità, stato e visibilità.',
      submit: 'Salva modifiche',
    },
    goneForm: {
      title: 'Progetto eliminato',
      text: 'Qualcun altro ha eliminato questo progetto. Puoi ancora copiare quello che hai scritto.',
      submit: 'Salva modifiche',
    },
    menu: 'Azioni progetto',
    deletion: 'Eliminare definitivamente questo progetto?',
    pause: {
      title: 'Mettere in pausa questo progetto?',
      text: 'Finché resta in pausa, i visitatori non lo vedono.',
    },
  },
  needs: {
    anchor: 'company-needs-section',
    card: { label: 'Chi stiamo cercando', description: 'Figure, competenze e capacità aperte.' },
    title: 'Cosa cerchiamo',
    text: "Definisci le capacità che l'azienda sta cercando. Questi dati preparano matching, radar e profilo pubblico.",
    add: 'Aggiungi ricerca',
    closeNew: 'Chiudi nuova ricerca',
    saved: 'Ricerca salvata',
    empty: {
      title: 'Nessuna ricerca ancora',
      text: 'Aggiungi cosa state cercando per migliorare matching e profilo pubblico.',
    },
    newForm: {
      title: 'Nuova ricerca',
      text: 'Descrivi le capacità e il supporto che state cercando.',
      submit: 'Salva ricerca',
    },
    editForm: {
      title: 'Modifica ricerca',
      text: 'Aggiorna testo, competenze, modalità e visibilità.',
      submit: 'Salva modifiche',
    },
    goneForm: {
      title: 'Ricerca eliminata',
      text: 'Qualcun altro ha eliminato questa ricerca. Puoi ancora copiare quello che hai scritto.',
      submit: 'Salva modifiche',
    },
    menu: 'Azioni ricerca',
    deletion: 'Eliminare definitivamente questa ricerca?',
    pause: {
      title: 'Mettere in pausa questa ricerca?',
      text: 'Finché resta in pausa, i visitatori non la vedono.',
    },
  },
};

/**
 * The two tests differ: a project is also public as an idea or when urgent, a need only with an
 * explicit active status.
 */
const isPublic = { projects: isPublicProject, needs: isPublicNeed };

/**
 * Public items come first, then Italian alphabetical order by title within each group: a public
 * "Zeta" stands before a private "Alfa". `toSorted` returns a new array, so the loaded collection
 * keeps its own order.
 */
export const sortedItems = (kind: CollectionKind, items: readonly CollectionItem[]) =>
  items.toSorted(
    (one, other) =>
      Number(isPublic[kind](other)) - Number(isPublic[kind](one)) ||
      one.title.localeCompare(other.title, 'it'),
  );

/**
 * Each kind has its own branch because the Italian words differ in gender. With three projects of
 * which one is public, the text gives 1 public and 3 in total; with none public, all 3 are given
 * as internal.
 */
export function collectionSummaryText(
  kind: CollectionKind,
  items: readonly CollectionItem[],
): string {
  // `shown` never exceeds `total`, so an empty list has to be caught first, or it would read as
  // zero internal items.
  const [shown, total] = [items.filter(isPublic[kind]).length, items.length];
  const all = counted(total, 'totale', 'totali');
  if (kind === 'projects') {
    if (total === 0) return 'Nessun progetto';
    return shown > 0
      ? `${counted(shown, 'pubblico', 'pubblici')} · ${all}`
      : `Nessun pubblico · ${counted(total, 'interno', 'interni')}`;
  }
  if (total === 0) return 'Nessuna ricerca';
  return shown > 0
    ? `${counted(shown, 'pubblica', 'pubbliche')} · ${all}`
    : `Nessuna pubblica · ${counted(total, 'interna', 'interne')}`;
}

/**
 * Drops false, null, undefined and empty strings, which lets callers write `condition && text` in
 * a list. The cast holds only as long as each entry is a string or one of those.
 */
const present = (entries: unknown[]) => entries.filter(Boolean) as string[];

/** The line of facts and the chips of an item's card. */
export function itemDetails(kind: CollectionKind, item: CollectionItem) {
  if (kind === 'needs') {
    // The work mode does double duty: it is the first chip, and it stands in for a missing
    // location. A remote need without a place reads "Località: Remoto".
    const mode = labelOf(workModeLabels, item.work_mode || 'flexible');
    // Blanks are removed before the cut, so they do not use up one of the two places. If nothing
    // is left the joined text is empty, and `present` drops the line.
    const softSkills = present(item.soft_skills ?? [])
      .slice(0, 2)
      .join(', ');
    // At most six chips: the work mode and five skills. Repeated ones are left in, and the card
    // removes them.
    return {
      facts: present([
        `Località: ${item.location || mode}`,
        softSkills && `Soft skill: ${softSkills}`,
      ]),
      chips: [mode, ...present(item.capabilities ?? []).slice(0, 5)],
    };
  }
  // `??` skips only null and undefined, so a budget of 0 still counts as given. A minimum of null
  // with a maximum of 1500 counts too; only when both are absent is the line left out.
  const hasBudget = (item.budget_min ?? item.budget_max ?? null) !== null;
  // Path, category and budget each appear only when given, so a bare project yields an empty list
  // and the card leaves out the whole line.
  return {
    facts: present([
      item.opportunity_scope && `Percorso: ${labelOf(pathLabels, item.opportunity_scope)}`,
      item.category && `Categoria: ${item.category}`,
      hasBudget &&
        `Budget: ${budgetRangeText(item)} · ${labelOf(budgetTypeLabels, item.budget_type, 'Budget')}`,
    ]),
    chips: present(item.capabilities_needed ?? []).slice(0, 5),
  };
}
