// Where the wizard stands, for work that reports to the page on which it was started.

export const NO_PAGE = -1;

export const wizard = {
  /** The number of the page on show; `NO_PAGE` while the wizard is closed. */
  wizStep: NO_PAGE,
};

/** What stands before the ids of the Settings cards where the wizard shows them again. */
export const WIZARD_IDS = 'wiz2-';
