// The module consists of its resources: the texts that the driver shows.
