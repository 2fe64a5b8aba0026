/*
 * Default-exports the collection procedure built for 'needs'.
 */
import { defineCollectionProcedure } from '../../domain/companies/items.ts';

export default defineCollectionProcedure('needs');
