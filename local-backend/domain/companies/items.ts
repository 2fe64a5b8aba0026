/*
 * Keeps a company's projects and needs, which differ in table, fields and commands but share all
 * the code that reads and writes them. A call passes the rights check, goes through write unless
 * it only lists, and ends with itemsOf reading the list afresh for the reply. Sent fields must
 * pass the rules in writable before they reach the database as columns. On the way out, itemsOf
 * turns stored JSON and numbers back into lists and flags.
 */
import {
  also,
  between,
  either,
  exact,
  flag,
  integer,
  list,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  record,
  type Rule,
  text,
} from '#core/data/exact.ts';
import { webAddress } from '#core/routing/address.ts';
import {
  budgetTypeLabels,
  type CollectionKind,
  collectionRule,
  companyCollectionKinds,
  maxCollectionItems,
  needStatusLabels,
  needVisibilityLabels,
  projectStatusLabels,
  urgencyLabels,
  workModeLabels,
} from '#features/company-management/collections/collection.records.ts';
import { isIsoDate } from '#features/job-publication/rules/values.records.ts';
import type { Database, Value } from '../../core/database.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { visibleText } from '../texts.ts';
import { changeCompany, requireCompanyRight } from './rights.ts';

type Fields = Record<string, Value>;

/**
 * Accepts the keys of a label table, not the labels, so a key added there may at once be written
 * here.
 */
const codeOf = (labels: object) => oneOf(...Object.keys(labels));
const words = list(visibleText(1, 120), 40);
const day = nullable(also(text(), isIsoDate));
const euros = nullable(between(0, 1e9));
const years = nullable(between(0, 80));
const requirement = exact({
  name: visibleText(1, 120),
  required_level: optional(nullable(either(text(0, 40), between(0, 100)))),
  mandatory: optional(flag),
});

const shared = {
  opportunity_scope: nullable(opportunityScope),
  title: visibleText(1, 200),
  description: text(0, 4000),
  budget_min: euros,
  budget_max: euros,
  budget_type: codeOf(budgetTypeLabels),
  visibility: codeOf(needVisibilityLabels),
  priority: integer(0, 1000),
};

/**
 * The columns a client may write, by kind. Identity, company and timestamps are absent, so
 * checkedFields refuses them and write sets them itself.
 */
const writable: Record<CollectionKind, Record<string, Rule<unknown>>> = {
  projects: {
    ...shared,
    status: codeOf(projectStatusLabels),
    category: visibleText(0, 120),
    capabilities_needed: words,
    media_url: also(text(0, 2000), (url) => url === '' || Boolean(webAddress(url))),
    start_date: day,
    end_date: day,
  },
  needs: {
    ...shared,
    status: codeOf(needStatusLabels),
    capabilities: words,
    capability_requirements: list(requirement, 40),
    soft_skills: words,
    categories: words,
    contract_types: words,
    work_mode: codeOf(workModeLabels),
    urgency: codeOf(urgencyLabels),
    location: visibleText(0, 200),
    min_experience_years: years,
    max_experience_years: years,
    expected_start_date: day,
    expected_end_date: day,
    matching_enabled: flag,
    identity_mode: text(1, 40),
  },
};

const ofBoth = { pause: 'paused', activate: 'active' };
/**
 * An archived need is stored as 'closed', just as a closed one is. Every command besides create,
 * update and delete needs an entry here, because write looks its status up by name.
 */
const statusAfter: Record<CollectionKind, Record<string, string>> = {
  projects: { ...ofBoth, archive: 'archived', complete: 'completed', urgent: 'urgent' },
  needs: { ...ofBoth, archive: 'closed', close: 'closed' },
};

/**
 * Columns kept as JSON text, matched by how they begin: 'capabilit' covers capabilities,
 * capabilities_needed and capability_requirements. A new list column has to match too, or itemsOf
 * would return its raw text.
 */
const listColumns = /^(?:capabilit|soft_skills|categories|contract_types)/;
const tableOf = (kind: CollectionKind) => `company_${companyCollectionKinds[kind].item}`;

function itemsOf(db: Database, kind: CollectionKind, companyId: string) {
  const rows = db.all<Fields>(
    `SELECT * FROM ${tableOf(kind)} WHERE company_id = ? ORDER BY priority DESC, created_at DESC, id`,
    companyId,
  );
  for (const row of rows) {
    for (const name of Object.keys(row)) {
      if (listColumns.test(name)) row[name] = JSON.parse(row[name] as string);
    }
    if (kind === 'needs') row.matching_enabled = row.matching_enabled === 1;
  }
  return rows;
}

/**
 * Checks each sent field alone, then the budget and title together with what is stored. Raising
 * budget_min to 500 where the stored budget_max is 300 is refused, though 500 fits its own rule.
 * Only the sent fields and the title are returned.
 */
function checkedFields(kind: CollectionKind, fields: unknown, stored: Fields = {}): Fields {
  const rules = writable[kind];
  // Without the test for own names, an inherited one such as 'constructor' would be found on the
  // rules object, and calling it would count as a pass.
  const fits = ([name, value]: [string, unknown]) =>
    Object.hasOwn(rules, name) && rules[name]!(value);
  if (!record(fields) || !Object.entries(fields).every(fits)) refuse(400, 'invalid_item');
  const { title, budget_min: least, budget_max: most } = { ...stored, ...fields };
  // Equal ends are allowed, and a null or absent end leaves the range open.
  const isReversed = typeof least === 'number' && typeof most === 'number' && least > most;
  // On create nothing is stored, so the title must be sent; on update the stored one stands in for
  // it.
  if (typeof title !== 'string' || isReversed) refuse(400, 'invalid_item');
  return { ...(fields as Fields), title: title.trim() };
}

function write(
  tools: Tools,
  kind: CollectionKind,
  sent: Record<string, unknown> & { companyId: string; action: string },
) {
  const { db, now } = tools;
  const { item, idKey } = companyCollectionKinds[kind];
  const { action, companyId: company_id } = sent;
  const table = tableOf(kind);
  const items = itemsOf(db, kind, company_id);
  if (action === 'create') {
    // One more would make the whole list unreadable.
    if (items.length >= maxCollectionItems) refuse(400, 'collection_full');
    const fields = checkedFields(kind, sent[item]);
    return db.insert(table, {
      ...fields,
      id: newId(),
      company_id,
      created_at: now,
      updated_at: now,
    });
  }
  // The search covers this company's items only, so another company's id ends in 404. That is why
  // the statements below can go by id alone.
  const stored = items.find(({ id }) => id === sent[idKey]) ?? refuse(404, 'item_not_found');
  const id = stored.id as string;
  if (action === 'delete') return void db.run(`DELETE FROM ${table} WHERE id = ?`, id);
  const change =
    action === 'update'
      ? checkedFields(kind, sent[item], stored)
      : { status: statusAfter[kind][action] };
  db.update(table, id, { ...change, updated_at: now });
}

/** Projects and needs are twins. Every reply is the whole list. */
export function defineCollectionProcedure(kind: CollectionKind) {
  const { item, idKey, commands } = companyCollectionKinds[kind];
  // The names of the id and item fields depend on the kind. Both are optional because each action
  // needs different ones; write refuses what is lacking.
  const command = exact({
    ...({ [idKey]: optional(text(1, 120)), [item]: optional(record) } as object),
    companyId: text(1, 120),
    action: oneOf('list', ...commands),
  });
  const reply: Rule<unknown> = collectionRule(kind);
  return defineProcedure({
    name: `manage_company_${kind}`,
    actor: 'account',
    accepts: command,
    check: reply,
    handler(call) {
      const { db, account, payload } = call;
      const { action, companyId } = payload;
      const right = action === 'list' ? 'can_view' : 'can_edit_profile';
      const { role, can_edit_profile } = requireCompanyRight(db, account.id, companyId, right);
      if (action !== 'list') changeCompany(call, companyId, () => write(call, kind, payload));
      return {
        ok: true,
        action,
        role,
        can_manage: can_edit_profile,
        [kind]: itemsOf(db, kind, companyId),
      };
    },
  });
}
