// Does nothing: only that it starts is of use.
export {};
