// The page's start file.
export {};
