/** The page and its manifest say the same: `scripts/build-page.test.ts` compares them. */
export const productName = 'Quillorant';
export const productSlogan = 'Il lavoro comincia dalle persone';

/** Empty until the application is in that store. */
export const appStoreUrl: string = '';
export const playStoreUrl: string = '';
