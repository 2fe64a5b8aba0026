import { unbuiltService } from './unbuilt.ts';

export const createAccountErasureSession = unbuiltService;
