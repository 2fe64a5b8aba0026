/*
 * Hands the server a function that builds the client and then opens the result.
 */
import { openClient } from '../local-backend/core/clientFiles.ts';
import { buildClient } from './build-client.ts';
import { serve } from './serve.ts';

await serve(async () => openClient(await buildClient()));
