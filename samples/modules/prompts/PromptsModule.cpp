// The module consists of its resources: the dialogs that ask a person while a document is printed.
