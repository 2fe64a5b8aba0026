/*
 * Binds the generic company section hook to one collection, projects or needs, chosen by `kind`.
 * The kind selects the service operation, the name of the id field, the permitted commands and the
 * texts, so both collections run through the same code. Reads list the items; a command is checked
 * against the loaded list before a call is built for it.
 */
import type { CompanyOperations } from '../adapter/companyCalls.records.ts';
import { readOnlyText } from '../section/section.records.ts';
import { type SectionHost, useCompanySection } from '../section/useCompanySection.ts';
import {
  type CollectionCommand,
  type CollectionKind,
  type CompanyCollection,
  companyCollectionKinds,
  maxCollectionItems,
  showsCommand,
} from './collection.records.ts';
import { collectionTexts } from './collectionTexts.records.ts';
import { budgetProblemOf } from './itemForms.records.ts';

interface Options extends SectionHost {
  kind: CollectionKind;
  service: Pick<CompanyOperations, 'manageProjects' | 'manageNeeds'>;
}

/** A company's projects or needs. Its card on the page and its editor share one. */
export function useCompanyCollection({ kind, service, ...host }: Options) {
  const { operation, idKey, commands } = companyCollectionKinds[kind];
  return useCompanySection<CompanyCollection, CollectionCommand>(host, {
    name: kind,
    scopeChanged: {
      code: 'COLLECTION_SCOPE_CHANGED',
      text: 'Il profilo attivo è cambiato. Riapri la sezione.',
    },
    noticeOf: () => collectionTexts[kind].saved,
    refusedText({ action, project, projectId }, data) {
      const items = data[kind] ?? [];
      if (action === 'create' && items.length >= maxCollectionItems) {
        return `L’elenco è pieno: può avere al massimo ${maxCollectionItems} voci.`;
      }
      // The sent fields lie over the stored item, so changing one limit is checked against the
      // other stored one: 1000 to 3000 with a new minimum of 4000 is refused. When no item
      // matches, spreading undefined adds nothing.
      return budgetProblemOf({ ...items.find(({ id }) => id === projectId), ...project });
    },
    roleOf: ({ role }) => role,
    read: (who, guard) => service[operation]({ ...who, action: 'list' }, guard),
    shows: (list, command, before) => showsCommand(kind, list, command, before),
    prepare(command, data) {
      if (!data.can_manage) throw new Error(readOnlyText);
      // A create has no listed item to point at; other actions must name an id present in the
      // loaded data.
      const isListed =
        command.action === 'create' || data[kind]?.some(({ id }) => id === command[idKey]);
      if (!isListed || !commands.some((action) => action === command.action)) {
        throw new Error('Operazione non disponibile. Aggiorna l’elenco.');
      }
      // `who` is spread last, so its fields win over any of the same name in the command.
      return (who, guard) => service[operation]({ ...command, ...who }, guard);
    },
  });
}

export type CollectionEditor = ReturnType<typeof useCompanyCollection>;
